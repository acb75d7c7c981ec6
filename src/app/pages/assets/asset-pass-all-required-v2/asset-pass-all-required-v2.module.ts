import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { AssetPassAllRequiredPage } from './asset-pass-all-required-v2.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: AssetPassAllRequiredPage }])] })
export class AssetPassAllRequiredPageModule {}
