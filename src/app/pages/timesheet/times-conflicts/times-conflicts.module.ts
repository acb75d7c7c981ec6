import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { TimesConflictsPage } from './times-conflicts.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: TimesConflictsPage }])] })
export class TimesConflictsPageModule {}
