import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { AssetsListPage } from './assets-list-v2.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: AssetsListPage }])] })
export class AssetsListModule {}
