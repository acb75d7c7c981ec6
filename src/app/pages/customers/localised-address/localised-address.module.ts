import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { LocalisedAddressPage } from './localised-address.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: LocalisedAddressPage }])] })
export class LocalisedAddressPageModule {}
