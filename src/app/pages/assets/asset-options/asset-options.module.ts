import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { AssetOptionsPage } from './asset-options.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: AssetOptionsPage }])] })
export class AssetOptionsPageModule {}
