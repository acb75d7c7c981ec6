import { Provider } from '@angular/core';

/** What only some kind of build provides. */
export const environmentProviders: Provider[] = [];
