/*
 * Lets the technician tick recipients among the customer and site contacts of an invoice. The two
 * contact lists are turned into groups once, on init, and each tick replaces the list of selected
 * addresses with a new array. The array handed in by the opener is not altered here, so closing
 * the window without taking the new one leaves the opener's choice as it was.
 */
import { ChangeDetectionStrategy, Component, Input, OnInit, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { ModalController } from '@ionic/angular/modal-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { InvoiceContact } from '../../../areas/billing/invoice-info';
import { translatable } from '../../../base/basics/translatable';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';

interface ContactEntry {
  name: string;
  email: string;
  position: string | null;
}

/** The window in which the technician says who gets the invoice. Only "Done" changes the recipients. */
@Component({
  selector: 'app-invoice-email-selection',
  templateUrl: './invoice-email-selection.component.html',
  imports: [IonButton, IonCheckbox, IonContent, IonItem, IonList, IonListHeader, PageHeaderComponent, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class InvoiceEmailSelectionComponent implements OnInit {
  protected readonly modalController = inject(ModalController);

  @Input() customerContacts: InvoiceContact[] | null = [];
  @Input() siteContacts: InvoiceContact[] | null = [];
  @Input({ required: true }) emailAddressListSelected!: string[];

  protected groups: { title: string; contacts: ContactEntry[] }[] = [];

  ngOnInit(): void {
    // Groups without a usable contact are dropped, so no title stands above an empty list. Two
    // customer contacts, one of them without an address, and null site contacts leave one group
    // with one entry.
    this.groups = [
      { title: translatable('Customer contacts'), contacts: toEntries(this.customerContacts) },
      { title: translatable('Site contacts'), contacts: toEntries(this.siteContacts) },
    ].filter(({ contacts }) => contacts.length);
  }

  /** Adds or removes an address. It may belong to several contacts, but is listed only once. */
  protected updateSelected({ email }: ContactEntry, isSelected: boolean): void {
    // Filtering first keeps the address unique: ticking b while [a, b] is selected gives [a, b],
    // not [a, b, b].
    const others = this.emailAddressListSelected.filter(address => address !== email);
    this.emailAddressListSelected = isSelected ? [...others, email] : others;
  }
}

/**
 * Null counts as no contacts. A contact without an address yields an empty array, which flatMap
 * drops, so each entry has an address to be selected by.
 */
const toEntries = (contacts: InvoiceContact[] | null): ContactEntry[] =>
  (contacts ?? []).flatMap(({ Name, Email, Position }) =>
    Email ? [{ name: Name, email: Email, position: Position }] : [],
  );
