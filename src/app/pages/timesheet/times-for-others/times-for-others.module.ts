import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { TimesForOthersPage } from './times-for-others.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: TimesForOthersPage }])] })
export class TimesForOthersPageModule {}
