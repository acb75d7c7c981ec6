import { Injectable, inject } from '@angular/core';
import { UnsavedInputService } from '../../base/store/unsaved-input.service';
import { SalesProject } from '../sales/sales-project';

interface KeptAcceptance extends Pick<SalesProject, 'acceptance' | 'signature' | 'signed'> {
  /** Whether the customer takes an option, by the server's id of the option. */
  choice: Record<number, boolean | undefined>;
}

/**
 * Keeps what the customer chooses and accepts of a quote in Service over a restart, until the card is finished or the
 * technician goes back. The quote itself is downloaded each time.
 */
@Injectable({ providedIn: 'root' })
export class QuoteAcceptanceService {
  private readonly unsavedInput = inject(UnsavedInputService);

  keep(quote: SalesProject): Promise<void> {
    const { acceptance, signature, signed } = quote;
    const options = quote.getProjectCostCenters();
    const choice = Object.fromEntries(options.map(({ tarVEXId, isSelected }) => [tarVEXId, isSelected]));
    const kept: KeptAcceptance = { acceptance, signature, signed, choice };
    return this.unsavedInput.keep(idOf(quote), kept);
  }

  async restore(quote: SalesProject): Promise<void> {
    const kept = await this.unsavedInput.find<KeptAcceptance>(idOf(quote));
    if (!kept) return;
    const { acceptance, choice, signature, signed } = kept;
    Object.assign(quote, { acceptance, signature, signed, moduleName: 'QS' });
    for (const option of quote.getProjectCostCenters()) {
      // The customer hasn't decided on options that the office has added since. They stay as the quote has them.
      const isSelected = choice[option.tarVEXId] ?? option.isSelected;
      Object.assign(option, { isSelected, type: isSelected ? 'Primary' : 'Optional' });
    }
  }

  forget(quote: { tarVEXId: number | null }): Promise<void> {
    return this.unsavedInput.forget(idOf(quote));
  }
}

const idOf = ({ tarVEXId }: { tarVEXId: number | null }) => `acceptance of quote ${tarVEXId}`;
