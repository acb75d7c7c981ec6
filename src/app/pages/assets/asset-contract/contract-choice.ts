import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import { Contract, ContractStatus } from '../../../areas/customers/contract';
import { ProjectTS } from '../../../areas/projects/project-ts';
import { LoadingService } from '../../../base/basics/loading.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ToastOptions, ToastService } from '../../../base/basics/toast.service';
import { WindowService } from '../../../base/basics/window.service';
import { NetworkService } from '../../../base/device/network.service';
import { ContractsPage } from '../../customers/contracts/contracts.page';

type ChosenContract = Pick<Contract, 'id' | 'name'>;

const NONE: ChosenContract = { id: 0, name: '' };
const SUFFIXES = {
  [ContractStatus.active]: '',
  [ContractStatus.removed]: ' (REMOVED)',
  [ContractStatus.expired]: ' (EXPIRED)',
};

/** Chooses the contract that an asset falls under. Each page that shows a contract provides its own instance. */
@Injectable()
export abstract class ContractChoice {
  private readonly loadingService = inject(LoadingService);
  protected readonly navParamsService = inject(NavParamsService);
  private readonly networkService = inject(NetworkService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);
  private readonly windowService = inject(WindowService);

  protected readonly projectInfo = this.navParamsService.get<ProjectTS>('projectInfo');

  /** The chosen contract. Its name also tells if it has expired or was removed. */
  contract = NONE;
  isLoading = false;
  /** The contract that the asset has until the choice is saved. */
  private saved = NONE;
  private contracts: Contract[] = [];

  /** Downloads the contracts to choose from. Null if that fails. */
  protected abstract download(): Promise<Contract[] | null>;
  /** The other assets of the project, whose contracts are offered first. */
  protected abstract getProjectAssets(): Promise<{ contractId?: number | null }[]>;
  /** Whether the asset may keep a contract that has ended. */
  protected abstract readonly offersEnded: boolean;

  get hasChanged(): boolean {
    return this.contract.id !== this.saved.id;
  }

  /** Begins the choice with the contract that the asset has. */
  start({ contractId, contractName }: { contractId?: number | null; contractName?: string | null }): void {
    this.saved = contractId ? { id: contractId, name: contractName ?? '' } : NONE;
    this.undo();
  }

  undo(): void {
    this.contract = this.named(this.saved);
  }

  setContracts(contracts: Contract[]): void {
    this.contracts = contracts;
    this.contract = this.named(this.contract);
  }

  /** Loads the contracts in the background. Does nothing without a signal. */
  async load(): Promise<void> {
    if (!(await firstValueFrom(this.networkService.isOnline$))) return;
    this.isLoading = true;
    this.setContracts((await this.download()) ?? []);
    this.isLoading = false;
  }

  /** Chooses the contract of the job or quote, if it is still active. */
  takeDefault(): void {
    this.contract = this.active.find(({ id }) => id === this.projectInfo.contractId) ?? NONE;
  }

  async choose(): Promise<void> {
    if (!(await this.networkService.ensureOnline())) return;
    await this.loadingService.present({ content: this.translate.instant('Downloading customer contracts') });
    const contracts = await this.download().finally(() => this.loadingService.dismiss());
    this.setContracts(contracts ?? []);
    const customerContracts = this.getOffered();
    if (!contracts) {
      void this.toastService.presentToast(
        this.translate.instant('Unable to download the customer contracts'),
        ToastOptions.untilClosed(),
      );
      if (!customerContracts.length) return;
    }
    const chosen = await this.windowService.open<ChosenContract>(ContractsPage, {
      customerContracts,
      projectAssets: await this.getProjectAssets(),
      contractID: this.projectInfo.contractId,
      assetContractID: this.contract.id,
    });
    if (chosen) this.contract = this.named(chosen);
  }

  private get active(): Contract[] {
    return this.contracts.filter(({ status }) => status === ContractStatus.active);
  }

  private getOffered(): ChosenContract[] {
    const offered = new Map<number, ChosenContract>(this.active.map(contract => [contract.id, contract]));
    if (this.offersEnded)
      for (const own of [this.contract, this.saved])
        if (own.id && !offered.has(own.id)) offered.set(own.id, this.named(own));
    return [...offered.values()];
  }

  private named({ id, name }: ChosenContract): ChosenContract {
    const known = this.contracts.find(contract => contract.id === id);
    return { id, name: known?.name ? known.name + SUFFIXES[known.status] : name };
  }
}
