import { Injector, Type, inject } from '@angular/core';

/** For services that need each other: one of the two asks for the other at first use. */
export function injectLazily<T>(type: () => Type<T>): () => T {
  const injector = inject(Injector);
  let instance: T | undefined;
  return () => (instance ??= injector.get(type()));
}

/** For what the start of the app does without: its code loads at first use. */
export function injectLater<T>(load: () => Promise<Type<T>>): () => Promise<T> {
  const injector = inject(Injector);
  return async () => injector.get(await load());
}
