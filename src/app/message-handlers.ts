/** Each area tells the queue what becomes of its messages as soon as its service is made. */
export function registerMessageHandlers(): void {}
