import { ChangeDetectionStrategy, Component } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

@Component({
  selector: 'app-popover',
  template: `
    <p class="ion-padding">
      {{ 'Cannot decrease this material. It has already been used and submitted previously on this job.' | translate }}
      {{ 'Only the office can correct it.' | translate }}
    </p>
  `,
  styles: 'p { margin: 0; }',
  imports: [TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class UsedNoticeComponent {}
