/*
 * Routes to `DomainPage` behind `restoreLoginDetails`, which runs before the page reads its
 * `loginDetails` on creation.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { restoreLoginDetails } from '../restore-login-details';
import { DomainPage } from './domain.page';

@NgModule({
  imports: [RouterModule.forChild([{ path: '', component: DomainPage, canActivate: [restoreLoginDetails] }])],
})
export class DomainPageModule {}
