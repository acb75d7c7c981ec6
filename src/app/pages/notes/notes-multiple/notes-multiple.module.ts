import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { NotesMultiplePage } from './notes-multiple.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: NotesMultiplePage }])] })
export class NotesMultiplePageModule {}
