import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { EstimatePage } from './estimate.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: EstimatePage }])] })
export class EstimatePageModule {}
