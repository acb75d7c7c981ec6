import { Injectable, inject } from '@angular/core';
import { ActionSheetController } from '@ionic/angular/action-sheet-controller';
import { PopoverController } from '@ionic/angular/popover-controller';
import { TranslateService } from '@ngx-translate/core';
import { OfferedScript } from '../../areas/notes/scripts.service';
import { ScriptSelectionComponent } from './script-selection.component';

/** Lets the technician choose a script. Gives nothing if he closes the list. */
@Injectable({ providedIn: 'root' })
export class ScriptSelectionService {
  private readonly actionSheetController = inject(ActionSheetController);
  private readonly popoverController = inject(PopoverController);
  private readonly translate = inject(TranslateService);

  async chooseFromSheet(scripts: OfferedScript[]): Promise<OfferedScript | undefined> {
    const sheet = await this.actionSheetController.create({
      header: this.translate.instant('Choose a script'),
      buttons: [
        ...scripts.map(script => ({ text: script.scriptName, data: script })),
        { text: this.translate.instant('Cancel'), role: 'cancel' },
      ],
    });
    await sheet.present();
    return (await sheet.onDidDismiss<OfferedScript>()).data;
  }

  async chooseBeside(event: Event, scripts: OfferedScript[]): Promise<OfferedScript | undefined> {
    const list = await this.popoverController.create({
      component: ScriptSelectionComponent,
      componentProps: { scripts },
      htmlAttributes: { role: 'dialog', 'aria-label': this.translate.instant('Choose a script') },
      event,
    });
    await list.present();
    return (await list.onDidDismiss<OfferedScript>()).data;
  }
}
