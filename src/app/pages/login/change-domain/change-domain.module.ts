/*
 * Routes to `ChangeDomainPage` behind `restoreLoginDetails`, which runs before the page is created
 * and reads its `loginDetails`.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { restoreLoginDetails } from '../restore-login-details';
import { ChangeDomainPage } from './change-domain.page';

@NgModule({
  imports: [RouterModule.forChild([{ path: '', component: ChangeDomainPage, canActivate: [restoreLoginDetails] }])],
})
export class ChangeDomainPageModule {}
