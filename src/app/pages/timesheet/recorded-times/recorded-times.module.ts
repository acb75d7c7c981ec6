import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { RecordedTimesPage } from './recorded-times.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: RecordedTimesPage }])] })
export class RecordedTimesPageModule {}
