import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { CustomerContactsPage } from './customer-contacts.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: CustomerContactsPage }])] })
export class CustomerContactsPageModule {}
