import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { DraftsPage } from './drafts.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: DraftsPage }])] })
export class DraftsPageModule {}
