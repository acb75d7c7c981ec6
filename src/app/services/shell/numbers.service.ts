import { Injectable } from '@angular/core';
import { User } from '../server/user';

@Injectable({ providedIn: 'root' })
export class NumbersService {
  async loadCountryCurrencies(): Promise<void> {}

  setDefaultCurrency(_user?: User | null): void {}
}
