import fc from 'fast-check';

type Writer = 'office' | 'technician';
type Edit = 'add' | 'correct' | 'remove';

export const anEdit = fc.constantFrom<Edit>('add', 'correct', 'remove');

/** A note that the office and the technician edit line by line. Each changes only his own lines. */
export class SharedNote {
  private count = 0;
  private lines: Record<Writer, string[]> = { office: [], technician: [] };
  /**
   * The lines that were removed and must not come back. A line that the office removes while a change of the technician
   * is on its way may come back.
   */
  private gone: string[] = [];
  private isOnItsWay = false;

  /** The text after the writer has added a line, or has corrected or removed his last one. */
  edit(writer: Writer, text: string, edit: Edit): string {
    const lines = linesOf(text);
    const last = edit === 'add' ? undefined : lines.findLast(line => line.startsWith(writer));
    const written = edit === 'remove' ? [] : [`${writer} ${++this.count}`];
    return (last ? lines.flatMap(line => (line === last ? written : line)) : [...lines, ...written]).join('\n');
  }

  /**
   * Remembers the text that the technician has saved. A line that was not in the text that he `saw` stays, because he
   * can't have removed it.
   */
  keepOwn(text: string, saw?: string): void {
    const own = linesOf(text).filter(line => line.startsWith('technician'));
    const isUnseen = (line: string) => saw !== undefined && !linesOf(saw).includes(line) && !own.includes(line);
    const kept = [...this.lines.technician.filter(isUnseen), ...own];
    if (kept.join() === this.lines.technician.join()) return;
    this.gone = [...this.gone, ...this.lines.technician].filter(line => ![...linesOf(text), ...kept].includes(line));
    this.lines.technician = kept;
    this.isOnItsWay = true;
  }

  /**
   * Remembers the text that the office has saved. `isQueued` says whether a change of the technician may still be
   * waiting.
   */
  keepOffices(text: string, isQueued: boolean): void {
    const own = linesOf(text).filter(line => line.startsWith('office'));
    this.isOnItsWay &&= isQueued;
    if (!this.isOnItsWay) this.gone.push(...this.lines.office.filter(line => !own.includes(line)));
    this.lines.office = own;
  }

  /** Forgets all lines, because the record was deleted together with its note. */
  forget(): void {
    Object.assign(this, { lines: { office: [], technician: [] }, gone: [], isOnItsWay: false });
  }

  check(text: string): void {
    const lines = linesOf(text).filter(line => /^(office|technician)/.test(line));
    const written = [...this.lines.office, ...this.lines.technician];
    expect(written.filter(line => lines.filter(other => other === line).length !== 1)).toEqual([]);
    expect(lines.filter(line => this.gone.includes(line))).toEqual([]);
  }
}

const linesOf = (text: string) => text.split('\n').filter(Boolean);
