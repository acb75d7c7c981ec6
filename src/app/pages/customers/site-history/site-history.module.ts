import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { SiteHistoryPage } from './site-history.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: SiteHistoryPage }])] })
export class SiteHistoryPageModule {}
