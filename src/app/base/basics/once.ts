/**
 * Runs each step only once at a time: if the technician taps again meanwhile, the second tap gets the result of the
 * first.
 */
export class Once {
  private readonly underWay = new Map<string, Promise<unknown>>();

  take<T>(step: string, work: () => Promise<T>): Promise<T> {
    const result = this.underWay.get(step) ?? work().finally(() => this.underWay.delete(step));
    this.underWay.set(step, result);
    return result as Promise<T>;
  }
}
