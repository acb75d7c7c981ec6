/*
 * Fetches a company's suppliers from the server, either page by page for a search term or as one
 * whole list. `SupplierSearch` uses the paged way and turns a result without `data` into a thrown
 * `message`. The whole list reports its own failure in a toast and then throws the error on.
 */
import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { ToastOptions, ToastService } from '../../base/basics/toast.service';
import { ApiMessageErrorService } from '../../base/server/api-message-error.service';
import { APIService } from '../../base/server/api.service';
import { UserService } from '../../base/server/user.service';
import { OnlineList, toOnlineList } from './online-list';
import { Supplier } from './purchase-order';

/** The suppliers of a company. They are not stored on this device. */
@Injectable({ providedIn: 'root' })
export class SupplierService {
  private readonly api = inject(APIService);
  private readonly errors = inject(ApiMessageErrorService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);
  private readonly userService = inject(UserService);

  /** Gives a page of 20 suppliers. Pages count from 1. */
  async getOnlineSuppliers(companyId: number, page: number, search: string): Promise<OnlineList<Supplier>> {
    const module = await this.userService.getCurrentModuleName();
    // Encoding keeps special characters inside the term: a search for "a&b" is sent as a%26b, and
    // does not start another parameter.
    const query = `&loadPage=${page}&search=${encodeURIComponent(search)}&module=${module}`;
    const route = `companies/${companyId}/suppliers/?${query}`;
    return toOnlineList(this.api.get<Supplier[] | null>(route, { throwFullError: true }));
  }

  /** All suppliers of a company, from a server that can't search for them. */
  async getSuppliers(companyId: number): Promise<Supplier[]> {
    try {
      return await this.api.get(`companies/${companyId}/suppliers/?module=SE`);
    } catch (error) {
      const text = this.translate.instant('Supplier download failed.');
      void this.toastService.presentToast(`${text} : ${this.errors.getReason(error)}`, ToastOptions.untilClosed());
      // Thrown again so that a caller can't mistake the failure for a company without suppliers.
      // The toast is not awaited, so it does not hold this up.
      throw error;
    }
  }
}
