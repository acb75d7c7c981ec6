import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { ChangeDomainPage } from './change-domain.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: ChangeDomainPage }])] })
export class ChangeDomainPageModule {}
