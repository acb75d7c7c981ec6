import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { ListTimelineItemPage } from './list-timeline-item.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: ListTimelineItemPage }])] })
export class ListTimelineItemPageModule {}
