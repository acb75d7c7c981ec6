import { Directive, inject } from '@angular/core';
import type { ViewWillLeave } from '@ionic/angular';
import { NavController } from '@ionic/angular/nav-controller';
import { environment } from '../../../environments/environment';
import { PriceBookLine } from '../../areas/sales/price-book-lines';
import { ProjectsService } from '../../areas/sales/project.service';
import { EventService } from '../../base/basics/event.service';
import { LogService } from '../../base/basics/log.service';
import { MobileSecurityGroupService } from '../../base/server/mobile-security-group.service';

/**
 * The base of the pages with the details of an item or a labour rate. A button adds a new line to the option. An
 * existing line is changed when the technician pauses or leaves.
 */
@Directive()
export abstract class LineDetails<Line extends PriceBookLine> implements ViewWillLeave {
  private readonly eventService = inject(EventService);
  protected readonly logService = inject(LogService);
  protected readonly navController = inject(NavController);
  private readonly projectsService = inject(ProjectsService);
  protected readonly canViewPricing = inject(MobileSecurityGroupService).canViewPricing();

  /** The parameters of this page, kept here because the next page replaces them. */
  protected readonly params = this.projectsService.navParams;
  protected readonly project = this.projectsService.project ?? null;
  protected readonly isNew = !this.params.itemAdded;
  protected line = (this.params.itemAdded ?? undefined) as Line | undefined;
  /** The quantity. Null if the field is empty. */
  protected qty = this.line?.qty ?? numberOf(this.params.qty);

  protected abstract readonly smallestQty: number;
  private pause?: ReturnType<typeof setTimeout>;

  protected get isValid(): boolean {
    return this.qty !== null && this.qty >= this.smallestQty;
  }

  ionViewWillLeave(): void {
    this.apply();
  }

  protected changeQty(qty: number | null): void {
    // When the field is emptied, it first gives back the quantity from before the typing, which the line then has again.
    if (qty === null) this.apply();
    this.qty = qty;
    this.applySoon();
  }

  protected more(): void {
    this.changeQty((this.qty ?? 0) + 1);
  }

  protected less(): void {
    const qty = (this.qty ?? 0) - 1;
    if (qty >= this.smallestQty) this.changeQty(qty);
  }

  protected applySoon(): void {
    clearTimeout(this.pause);
    this.pause = setTimeout(() => this.apply(), environment.FORMS_DEBOUNCE_DELAY);
  }

  /** Writes a new quantity to the line. Returns whether anything has changed. */
  protected change(line: Line, qty?: number): boolean {
    if (qty !== undefined) line.setQty(qty);
    return qty !== undefined;
  }

  protected add(line: Line): void {
    this.line = line;
    this.eventService.publish('EVENT_PRICEBOOK_ITEM_CREATED', line);
  }

  /** Writes the changes to the line, but not an invalid quantity. */
  private apply(): void {
    clearTimeout(this.pause);
    const { line, qty } = this;
    if (line && this.change(line, this.isValid && qty !== line.qty ? qty! : undefined))
      this.eventService.publish('EVENT_PRICEBOOK_ITEM_MODIFIED', line);
  }
}

/** A field that was emptied holds '' or null. */
const numberOf = (value?: number | string | null): number | null => ((value ?? '') === '' ? null : Number(value));
