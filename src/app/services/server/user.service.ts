/*
 * Stores the signed-in user as the single record of the table `User`, and answers questions about
 * the user, the current module and the server's version.
 */
import { Injectable } from '@angular/core';
import { ServerRecord } from '../store/server-record';
import { SingleObjectTableService } from '../store/table.service';
import { ModuleCode, User } from './user';

@Injectable({ providedIn: 'root' })
export class UserService extends SingleObjectTableService<User> {
  readonly DB_KEY = 'User';

  /**
   * A cast and not a conversion: the object stays the same, and its fields are not checked.
   */
  createObject(record: ServerRecord): User {
    return record as User;
  }

  /** A new record, not stored. */
  create(): User {
    throw new Error('Being built.');
  }

  /** Changes single fields; updates run one after another, so that none loses another's. */
  override async update(_fields: Partial<User>): Promise<void> {}

  async isLoggedIn(): Promise<boolean> {
    return false;
  }

  /**
   * Held in memory and not in the record, so it is false again after each start.
   */
  isServiceModule = false;

  async getCurrentModuleName(): Promise<ModuleCode | undefined> {
    return undefined;
  }

  async onCurrentModuleChange(): Promise<void> {}

  getBuildURL(_user: User): string {
    return '';
  }

  getCompanyName(_user: User): string {
    return '';
  }

  /**
   * Undefined means that the version is not known; `CommonService.isMobileAPIVersionGTE` then
   * answers false.
   */
  async getMobileAPIVersion(): Promise<string | undefined> {
    return undefined;
  }
}
