import { ChangeDetectionStrategy, Component, EventEmitter, Input, Output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { translatable } from '../../base/basics/translatable';
import { PreventDoubleClickDirective } from '../prevent-double-click/prevent-double-click.directive';
import { AssetStatus } from './asset-row';

/** How many assets of a cost centre there are with each result. */
export interface AssetResults {
  untested: number;
  passed: number;
  failed: number;
}

/** The result by which the list is filtered. Undefined stands for all assets. */
export type AssetResult = Exclude<AssetStatus, 'elsewhere'> | undefined;

/** Shows how many assets of a cost centre are untested, passed or failed. A tap on a result filters the list. */
@Component({
  selector: 'asset-results',
  templateUrl: './asset-results.component.html',
  styleUrl: './asset-results.component.scss',
  imports: [IonButton, IonCard, IonSpinner, PreventDoubleClickDirective, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AssetResultsComponent {
  @Input() results?: AssetResults;
  @Input() selected: AssetResult;
  @Output() readonly selectedChange = new EventEmitter<AssetResult>();

  @Input() isReadOnly = false;
  @Input() canCreate = false;
  @Input() isLoadingTypes = false;

  @Output() readonly passAll = new EventEmitter<void>();
  @Output() readonly create = new EventEmitter<void>();

  protected readonly choices: { result: AssetResult; label: string }[] = [
    { result: undefined, label: translatable('List all') },
    { result: 'untested', label: translatable('Untested') },
    { result: 'passed', label: translatable('Passed') },
    { result: 'failed', label: translatable('Failed') },
  ];

  protected count(result: AssetResult): number | string {
    const { results } = this;
    if (!results) return '–';
    return result ? results[result] : results.untested + results.passed + results.failed;
  }
}
