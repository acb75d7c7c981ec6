import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { ServiceAgendaPage } from './service-agenda.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: ServiceAgendaPage }])] })
export class ServiceAgendaPageModule {}
