import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { OneOffItemPage } from './one-off-item.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: OneOffItemPage }])] })
export class OneOffItemPageModule {}
