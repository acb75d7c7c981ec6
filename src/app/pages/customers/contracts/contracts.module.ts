import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { ContractsPage } from './contracts.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: ContractsPage }])] })
export class ContractsPageModule {}
