import { Injectable, inject } from '@angular/core';
import { AlertController } from '@ionic/angular/alert-controller';
import { TranslateService } from '@ngx-translate/core';
import { AlertService } from '../../base/basics/alert.service';

/** The menu of a photo or file in a list, and the questions that follow from it. */
@Injectable({ providedIn: 'root' })
export class AttachmentMenuService {
  private readonly alertController = inject(AlertController);
  private readonly alertService = inject(AlertService);
  private readonly translate = inject(TranslateService);

  async open(actions: Record<'View' | 'Rename' | 'Delete', () => unknown>): Promise<void> {
    const buttons = Object.entries(actions).map(([text, handler]) => ({
      text,
      role: text === 'Delete' ? 'discard' : undefined,
      handler: () => void handler(),
    }));
    const header = this.translate.instant('Attachments');
    const menu = await this.alertController.create({ cssClass: 'menu', header, buttons });
    await menu.present();
  }

  rename(inputValue: string, rename: (name: string) => unknown): Promise<void> {
    return this.alertService.present({
      type: 'confirm',
      title: this.translate.instant('Rename image'),
      requiresInput: true,
      inputName: 'name',
      inputPlaceHolder: this.translate.instant('Enter image name'),
      inputValue,
      proceedText: this.translate.instant('Save'),
      proceedHandler: ({ name }) => void rename(name),
    });
  }

  delete(name: string, proceedHandler: () => unknown): Promise<void> {
    return this.alertService.present({
      type: 'discard',
      title: this.translate.instant('Delete attachment?'),
      message: `Are you sure do you want to delete ${name}?`,
      proceedHandler: () => void proceedHandler(),
    });
  }
}
