import { Injector, Type, inject } from '@angular/core';

/** For services that need each other: one of the two asks for the other at first use. */
export function injectLazily<T>(type: () => Type<T>): () => T {
  const injector = inject(Injector);
  let instance: T | undefined;
  return () => (instance ??= injector.get(type()));
}

/** For a service that the start of the app doesn't need: its code loads at first use. */
export function injectLater<T>(load: () => Promise<Type<T>>): () => Promise<T> {
  const injector = inject(Injector);
  return async () => injector.get(await load());
}
