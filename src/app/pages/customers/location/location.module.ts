import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { LocationOverviewPage } from './location.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: LocationOverviewPage }])] })
export class LocationOverviewModule {}
