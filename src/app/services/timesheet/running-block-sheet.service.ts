import { Injectable, inject } from '@angular/core';
import { ActionSheetController, NavController } from '@ionic/angular';
import { TranslateService } from '@ngx-translate/core';
import { NavParamsService } from '../shell/nav-params.service';
import { ScheduleBlockTSService } from './schedule-block-ts.service';

/** Only one block can be recorded at a time: asks what becomes of the running one before another begins. */
@Injectable({ providedIn: 'root' })
export class RunningBlockSheetService {
  private readonly actionSheetController = inject(ActionSheetController);
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly scheduleBlockTSService = inject(ScheduleBlockTSService);
  private readonly translate = inject(TranslateService);

  /** Whether another recording may begin. It takes the place of the running one, which the technician discards then. */
  async makeWay(): Promise<boolean> {
    if (!(await this.scheduleBlockTSService.onIsRecording())) return true;
    const icon = 'chevron-forward';
    const sheet = await this.actionSheetController.create({
      mode: 'md',
      header: this.translate.instant('Time block is already running.'),
      subHeader: this.translate.instant('What would you like to do next?'),
      buttons: [
        { icon, text: this.translate.instant('Go to running time block'), role: 'open' },
        { icon, text: this.translate.instant('Discard running time block'), role: 'discard' },
        { icon, text: this.translate.instant('Cancel'), role: 'cancel' },
      ],
    });
    await sheet.present();
    const { role } = await sheet.onDidDismiss();
    if (role === 'open') await this.openRunningBlock();
    return role === 'discard';
  }

  private async openRunningBlock(): Promise<void> {
    const running = await this.scheduleBlockTSService.getDbData();
    if (!running) return;
    const { projectInfo, date: currentDate } = running;
    this.navParamsService.navParams = { projectInfo, currentDate, page: '/timesheet-tabs' };
    // The address is new each time, and so is the page.
    const address = projectInfo ? `/project-times/${projectInfo['tarVEXId']}-${Date.now()}` : '/schedule-block';
    await this.navController.navigateForward(address);
  }
}
