import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { ModalController } from '@ionic/angular/modal-controller';
import type { ComponentRef } from '@ionic/core';
import { TranslatePipe } from '@ngx-translate/core';
import { ExpiringLicence, LowStockLevel } from '../../base/server/user';
import { UserService } from '../../base/server/user.service';

/**
 * Warnings above the agenda: licences that expire and stock that runs low. The page calls `checkWarnings` whenever it
 * loads the agenda.
 */
@Component({
  selector: 'user-warnings',
  templateUrl: './user-warnings.component.html',
  styleUrl: './user-warnings.component.scss',
  imports: [IonIcon, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class UserWarningsComponent {
  private readonly modalController = inject(ModalController);
  private readonly userService = inject(UserService);

  protected expiringLicences: ExpiringLicence[] = [];
  protected lowStockLevels: LowStockLevel[] = [];

  async checkWarnings(): Promise<void> {
    const user = await this.userService.get();
    this.expiringLicences = user?.expiringLicences ?? [];
    this.lowStockLevels = user?.lowStockLevels ?? [];
  }

  protected async openLicenceWarnings(): Promise<void> {
    const { ExpiringLicencesComponent } = await import('../expiring-licences/expiring-licences.component');
    await this.open(ExpiringLicencesComponent, { expiringLicences: this.expiringLicences });
  }

  protected async openStockWarnings(): Promise<void> {
    const { LowStockLevelsComponent } = await import('../low-stock-levels/low-stock-levels.component');
    await this.open(LowStockLevelsComponent, { lowStockLevels: this.lowStockLevels });
  }

  private async open(component: ComponentRef, componentProps: object): Promise<void> {
    const window = await this.modalController.create({ component, componentProps });
    await window.present();
  }
}
