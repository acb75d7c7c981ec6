import { ChangeDetectionStrategy, Component, Input, OnInit, inject } from '@angular/core';
import { FormControl, FormGroup, ReactiveFormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonInput } from '@ionic/angular/ion-input';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { ModalController } from '@ionic/angular/modal-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { SetupCostCenter } from '../../../areas/company/setup-cost-center';
import { SetupCostCentersService } from '../../../areas/company/setup-cost-centers.service';
import { ScriptSource } from '../../../areas/notes/scripts.service';
import { CostCenter } from '../../../areas/sales/cost-center';
import { ProjectsService } from '../../../areas/sales/project.service';
import { SalesProject } from '../../../areas/sales/sales-project';
import { CostCentreSelectionService } from '../../../components/cost-centre-selection/cost-centre-selection.service';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { PreventDoubleClickDirective } from '../../../components/prevent-double-click/prevent-double-click.directive';
import { RichTextEditorComponent } from '../../../components/rich-text-editor/rich-text-editor.component';

/**
 * The window for a cost centre of a new job or quote. It closes with a new cost centre, or changes the given one in
 * place.
 */
@Component({
  selector: 'app-add-costcenter',
  templateUrl: './add-costcenter.component.html',
  imports: [
    IonButton,
    IonContent,
    IonInput,
    IonItem,
    IonLabel,
    IonList,
    PageHeaderComponent,
    PreventDoubleClickDirective,
    ReactiveFormsModule,
    RichTextEditorComponent,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddCostcenterComponent implements OnInit {
  private readonly costCentreSelection = inject(CostCentreSelectionService);
  private readonly modalController = inject(ModalController);
  private readonly projectsService = inject(ProjectsService);
  private readonly setupCostCentersService = inject(SetupCostCentersService);

  @Input({ required: true }) project!: SalesProject;
  @Input() costCenter?: CostCenter;
  @Input() setupCostCenters: SetupCostCenter[] = [];
  /** The cost centre of the company's setup that is preselected for a new one. */
  @Input() defaultCostCenterID?: number;

  protected readonly form = new FormGroup({
    heading: new FormControl('', { nonNullable: true }),
    description: new FormControl('', { nonNullable: true }),
  });
  /** The name that the chosen cost centre has in the company's setup. */
  protected costCentreTitle = '';
  protected scripts!: ScriptSource;

  private costCentreId?: number;

  ngOnInit(): void {
    const { name: heading, description, setupCostCenterTarVEXId } = this.costCenter ?? {};
    if (this.costCenter) this.form.setValue({ heading: heading!, description: description! });
    this.choose(setupCostCenterTarVEXId ?? this.defaultCostCenterID);
  }

  protected async openList(): Promise<void> {
    const { setupCostCenters, costCentreId } = this;
    const options = { backdropDismiss: false };
    const id = await this.costCentreSelection.selectSetupCostCentre(setupCostCenters, costCentreId, options);
    if (id) this.choose(Number(id));
  }

  protected done(): void {
    const { heading, description } = this.form.getRawValue();
    const costCenter = this.costCenter ?? this.projectsService.createCostCenterObject(this.project);
    Object.assign(costCenter, {
      setupCostCenterTarVEXId: this.costCentreId,
      name: heading || this.costCentreTitle,
      description,
    });
    void this.modalController.dismiss(this.costCenter ? undefined : costCenter);
  }

  /** Chooses a cost centre of the company's setup, and takes over its name unless the technician has typed one. */
  private choose(id?: number): void {
    const { heading } = this.form.controls;
    const title = id ? this.setupCostCentersService.getCostCenterTitle(this.setupCostCenters, id) : '';
    if (!heading.value || heading.value === this.costCentreTitle) heading.setValue(title);
    this.costCentreId = id;
    this.costCentreTitle = title;
    this.scripts = { project: this.project, departmentId: id };
  }
}
