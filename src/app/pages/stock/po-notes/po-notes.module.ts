import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { PoNotesPage } from './po-notes.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: PoNotesPage }])] })
export class PoNotesPageModule {}
