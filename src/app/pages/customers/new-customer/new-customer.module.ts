import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { NewCustomerPage } from './new-customer.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: NewCustomerPage }])] })
export class NewCustomerPageModule {}
