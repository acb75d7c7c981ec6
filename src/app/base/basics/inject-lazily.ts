import { Injector, Type, inject } from '@angular/core';

/** For services that need each other: one of the two asks for the other at first use. */
export function injectLazily<T>(type: () => Type<T>): () => T {
  const injector = inject(Injector);
  let instance: T | undefined;
  return () => (instance ??= injector.get(type()));
}
