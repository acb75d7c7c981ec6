import { Provider } from '@angular/core';

/**
 * Providers that only one kind of build has. The development build replaces this file with `providers.development.ts`.
 */
export const environmentProviders: Provider[] = [];
