import { ChangeDetectionStrategy, Component, Input } from '@angular/core';

/** What is wrong with the field above. */
@Component({
  selector: 'validation-error',
  template: `{{ showIf ? message : '' }}`,
  styles: ':host { display: block } :host:empty { display: none }',
  host: { class: 'text--error text--sm', role: 'alert' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ValidationErrorComponent {
  @Input() showIf = false;
  /** What is wrong, as a translated text. */
  @Input() message = '';
}
