/** Who taps twice takes one step: while that is under way, the second tap waits for the same end. */
export class Once {
  private readonly underWay = new Map<string, Promise<unknown>>();

  take<T>(step: string, work: () => Promise<T>): Promise<T> {
    const result = this.underWay.get(step) ?? work().finally(() => this.underWay.delete(step));
    this.underWay.set(step, result);
    return result as Promise<T>;
  }
}
