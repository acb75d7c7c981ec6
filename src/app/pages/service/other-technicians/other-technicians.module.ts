import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { OtherTechniciansPage } from './other-technicians.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: OtherTechniciansPage }])] })
export class OtherTechniciansPageModule {}
