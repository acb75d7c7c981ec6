/** The native side of a plugin: a method for each call of the app. It returns the answer or throws the rejection. */
export type Plugin = Record<string, (options?: any) => unknown>;

/** A method returns this if the real plugin would never answer the app. */
export const NO_ANSWER = Symbol('no answer');

/** A rejection with the code that the plugin gives it. */
export class PluginError extends Error {
  readonly code?: string;

  constructor(message: string, code?: string) {
    super(message);
    this.code = code;
  }
}
