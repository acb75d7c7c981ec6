import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { CostCentreItemsPage } from './cost-centre-items.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: CostCentreItemsPage }])] })
export class CostCentreItemsPageModule {}
