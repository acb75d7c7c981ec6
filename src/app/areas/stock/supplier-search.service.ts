import { Injectable, inject } from '@angular/core';
import { translatable } from '../../base/basics/translatable';
import { RecordSearch } from '../../base/server/record-search';
import { Supplier } from './purchase-order';
import { SupplierService } from './supplier.service';

/** Finds suppliers to order from. Provided by the page that shows the results. */
@Injectable()
export class SupplierSearch extends RecordSearch<Supplier> {
  private readonly supplierService = inject(SupplierService);

  companyId = 0;
  /** The suppliers to choose from. Without this list, the server is asked. */
  given?: Supplier[];

  /** How many suppliers the search has found, with those on pages that are still to be loaded. */
  get foundCount(): number {
    return this.results[0]?.TotalCount ?? 0;
  }

  protected override isOnServer(): boolean {
    return !this.given;
  }

  protected override isStored(): boolean {
    return !!this.given;
  }

  protected async findOnServer(term: string, page: number): Promise<Supplier[]> {
    const { data, message } = await this.supplierService.getOnlineSuppliers(this.companyId, page, term);
    if (!data) throw message;
    return data;
  }

  protected async findStored(term: string, from: number, count: number): Promise<Supplier[]> {
    const text = term.toLowerCase();
    const matches = this.given!.filter(({ Name }) => Name.toLowerCase().includes(text));
    return matches.slice(from, from + count);
  }

  protected tellNone(): void {
    this.tell(translatable('No more suppliers available.'));
  }
}
