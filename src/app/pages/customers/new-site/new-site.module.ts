import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { NewSitePage } from './new-site.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: NewSitePage }])] })
export class NewSitePageModule {}
