import { Injectable } from '@angular/core';
import { ServerRecord } from '../../base/store/server-record';
import { SingleObjectTableService } from '../../base/store/table.service';
import { Schedule } from './schedule';

/** A job card or quote card with changes that are not saved yet, as plain records. */
interface RunningProject {
  /** The card's day. */
  date: string;
  /** The job or quote. */
  projectInfo: ServerRecord;
  schedule: ServerRecord;
  scheduleBlockID: string | null;
  /** The other kept cards, the latest first. The record itself is the card that was kept last. */
  others?: RunningProject[];
}

/** Keeps cards with changes that are not saved yet, in case the phone ends the app. */
@Injectable({ providedIn: 'root' })
export class RunningProjectService extends SingleObjectTableService<RunningProject> {
  readonly DB_KEY = 'Running-Project';

  createObject(record: ServerRecord): RunningProject {
    return record as RunningProject;
  }

  /** The kept card of the same cost centre and day. */
  async find(schedule: Schedule): Promise<RunningProject | undefined> {
    return (await this.inTurn(() => this.getCards())).find(card => isOf(schedule, card));
  }

  keep(card: RunningProject): Promise<void> {
    return this.put(new Schedule(card.schedule), [card]);
  }

  forget(schedule: Schedule): Promise<void> {
    return this.put(schedule, []);
  }

  /** Takes the materials of a discarded report out of the kept card, because the server never gets them. */
  withdraw(discarded: Schedule): Promise<void> {
    return this.inTurn(async () => {
      const cards = await this.getCards();
      const card = cards.find(one => isOf(discarded, one));
      if (!card) return;
      const schedule = new Schedule(card.schedule);
      schedule.withdraw(discarded);
      card.schedule = schedule;
      const [latest, ...others] = cards;
      await this.write({ ...latest, others });
    });
  }

  private put(schedule: Schedule, cards: RunningProject[]): Promise<void> {
    return this.inTurn(async () => {
      const kept = await this.getCards();
      const [latest, ...others] = [...cards, ...kept.filter(card => !isOf(schedule, card))];
      if (latest) await this.write({ ...latest, others });
      else if (kept.length) await this.dbService.write({ insteadOfAll: true });
    });
  }

  /** All kept cards, the latest first. */
  async getCards(): Promise<RunningProject[]> {
    const kept = await this.get();
    if (!kept) return [];
    const { others = [], ...latest } = kept;
    return [latest, ...others];
  }
}

const isOf = (schedule: Schedule, card: RunningProject) => new Schedule(card.schedule).getKey() === schedule.getKey();
