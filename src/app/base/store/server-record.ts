/** A record as the server sends it, before a model has read it. The one place for `any`. */
// eslint-disable-next-line @typescript-eslint/no-explicit-any
export type ServerRecord = Record<string, any>;
