import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { CustomerPage } from './customer.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: CustomerPage }])] })
export class CustomerPageModule {}
