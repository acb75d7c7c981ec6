import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { AssetTestPage } from './asset-test.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: AssetTestPage }])] })
export class AssetTestPageModule {}
