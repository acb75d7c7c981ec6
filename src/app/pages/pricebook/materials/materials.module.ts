import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { MaterialsPage } from './materials.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: MaterialsPage }])] })
export class MaterialsPageModule {}
