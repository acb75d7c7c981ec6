import { Injectable, InjectionToken, inject } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { CapacitorSQLite, SQLiteConnection, SQLiteDBConnection } from '@capacitor-community/sqlite';
import { Observable, ReplaySubject, finalize, firstValueFrom } from 'rxjs';
import { native$ } from '../device/native';

/** The connections of the SQLite plugin. */
export const SQLITE = new InjectionToken('SQLite', { factory: () => new SQLiteConnection(CapacitorSQLite) });

/** The app's one database and the one connection to it. A plain browser has none. */
@Injectable({ providedIn: 'root' })
export class DBConnectionService {
  readonly DB_NAME = 'MobileDB';
  readonly isNative: boolean = Capacitor.isNativePlatform();
  readonly sqliteConnection = inject(SQLITE);
  /** The connection, once it is open. */
  dbRef?: SQLiteDBConnection;
  private readonly attempted = new ReplaySubject<void>(1);

  /**
   * Takes over the database file of the older store, when there is one. It is moved, not copied: an old file that stays
   * would replace the newer data at the next start.
   */
  migrateOlderStore$(): Observable<void> {
    const folder = Capacitor.getPlatform() === 'ios' ? 'Library/LocalDatabase' : 'default';
    return native$('Sqlite.migrateOlderStore$', () =>
      this.sqliteConnection.moveDatabasesAndAddSuffix(folder, [this.DB_NAME]),
    );
  }

  connectdb$(): Observable<SQLiteDBConnection> {
    return native$('Sqlite.connectdb$', async () => {
      // A web view that was loaded again knows no connections while the plugin still holds them.
      const isConsistent = (await this.sqliteConnection.checkConnectionsConsistency()).result;
      const isThere = (await this.sqliteConnection.isConnection(this.DB_NAME, false)).result;
      const connection =
        isConsistent && isThere
          ? await this.sqliteConnection.retrieveConnection(this.DB_NAME, false)
          : await this.sqliteConnection.createConnection(this.DB_NAME, false, '', 1, false);
      await connection.open();
      return (this.dbRef = connection);
    }).pipe(finalize(() => this.attempted.next()));
  }

  /** Waits until the app has tried to open the database. The first page and its guard ask for the user before that. */
  async whenAttempted(): Promise<void> {
    if (!this.dbRef) await firstValueFrom(this.attempted);
  }
}
