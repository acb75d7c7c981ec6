import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { restoreLoginDetails } from '../restore-login-details';
import { ResetPasswordPage } from './reset-password.page';

@NgModule({
  imports: [RouterModule.forChild([{ path: '', component: ResetPasswordPage, canActivate: [restoreLoginDetails] }])],
})
export class ResetPasswordPageModule {}
