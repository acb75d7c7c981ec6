import { Directive, EventEmitter, Input, OnChanges, OnInit, Output, booleanAttribute, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonProgressBar } from '@ionic/angular/ion-progress-bar';
import { IonSkeletonText } from '@ionic/angular/ion-skeleton-text';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import { ProjectTS } from '../../areas/projects/project-ts';
import { Schedule } from '../../areas/time/schedule';
import { LogService } from '../../base/basics/log.service';
import { NavParamsService } from '../../base/basics/nav-params.service';
import { translatable } from '../../base/basics/translatable';
import { NetworkService } from '../../base/device/network.service';
import { PreventDoubleClickDirective } from '../prevent-double-click/prevent-double-click.directive';

/** The `imports` of both summaries, which share one template. */
export const SUMMARY_PARTS = [
  IonButton,
  IonCard,
  IonItem,
  IonLabel,
  IonProgressBar,
  IonSkeletonText,
  PreventDoubleClickDirective,
  TranslatePipe,
];

export interface AssetCounts {
  untestedCount: number;
  passedCount: number;
  failedCount: number;
}

const TITLES = translatable({
  costCenter: {
    none: 'No assets in the cost centre',
    one: '%1$d Asset in the Cost Centre',
    many: '%1$d Assets in the Cost Centre',
  },
  quote: { none: 'No assets in the quote', one: '%1$d Asset in the Quote', many: '%1$d Assets in the Quote' },
  job: { none: 'No assets in the job', one: '%1$d Asset in the Job', many: '%1$d Assets in the Job' },
});

/**
 * How many assets a job, a quote or one of its cost centres has, and how their tests went. They are brought up to date
 * once, when the summary opens.
 */
@Directive()
export abstract class AssetsSummary implements OnChanges, OnInit {
  protected readonly logService = inject(LogService);
  protected readonly navController = inject(NavController);
  protected readonly navParamsService = inject(NavParamsService);
  private readonly networkService = inject(NetworkService);
  private readonly translate = inject(TranslateService);

  @Input({ required: true }) projectInfo!: ProjectTS;
  /** Only the assets of this schedule's cost centre are counted. Without a schedule, those of all cost centres are. */
  @Input() schedule?: Schedule | null;
  @Input() currentDate?: string;
  /** Whether this is part of an overview, which has no button that leads to the assets. */
  @Input({ transform: booleanAttribute }) isJobOverview = false;

  /** Set this to true to count the assets again. `setAssetDataChanged` then sets it back to false. */
  @Input() assetInfoChanged = false;
  @Output() readonly setAssetDataChanged = new EventEmitter<boolean>();

  protected isLoading = true;
  protected total = 0;
  protected totalAssetsMessage = '';
  protected rows = rowsOf({ untestedCount: 0, passedCount: 0, failedCount: 0 });

  /**
   * Whether the phone has a table of assets, as it does for servers from mobile API 19.0 on. It is counted at once, but
   * if it is empty, only the server can say that there are no assets.
   */
  protected readonly isListedApart: boolean = false;
  private isUpToDate = false;

  /** Brings the assets up to date. False if that failed. */
  protected abstract synchronise(): Promise<boolean>;
  protected abstract count(): Promise<AssetCounts>;
  abstract openAssets(): Promise<boolean>;

  async ngOnInit(): Promise<void> {
    if (this.isListedApart) {
      await this.loadAssetSummary();
      this.isLoading = !this.total;
    }
    try {
      this.isUpToDate = (await firstValueFrom(this.networkService.isOnline$)) && (await this.synchronise());
    } catch (error) {
      this.logService.err('The assets of a project could not be brought up to date', error);
    }
    await this.loadAssetSummary();
    this.isLoading = false;
  }

  async ngOnChanges(): Promise<void> {
    if (!this.assetInfoChanged) return;
    this.assetInfoChanged = false;
    await this.loadAssetSummary();
    this.setAssetDataChanged.emit(false);
  }

  /** Counts the assets. If that fails, the numbers stay as they are. */
  async loadAssetSummary(): Promise<void> {
    try {
      this.rows = rowsOf(await this.count());
    } catch (error) {
      this.logService.err('The assets of a project could not be counted', error);
    }
    this.total = this.rows.reduce((sum, { count }) => sum + count, 0);
    const titles = TITLES[this.schedule ? 'costCenter' : this.projectInfo.isQuote ? 'quote' : 'job'];
    const none = this.isListedApart && !this.isUpToDate ? translatable('No assets on this phone') : titles.none;
    const title = this.total > 1 ? titles.many : this.total ? titles.one : none;
    this.totalAssetsMessage = this.translate.instant(title).replace('%1$d', String(this.total));
  }
}

const rowsOf = ({ untestedCount, passedCount, failedCount }: AssetCounts) => [
  { name: translatable('Untested'), count: untestedCount, color: 'primary' },
  { name: translatable('Passed'), count: passedCount, color: 'success' },
  { name: translatable('Failed'), count: failedCount, color: 'danger' },
];
