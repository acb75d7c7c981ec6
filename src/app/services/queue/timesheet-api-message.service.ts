import { Injectable } from '@angular/core';

/** Sends what the technician did in the background. Nothing is queued yet, so there is nothing to send. */
@Injectable({ providedIn: 'root' })
export class TimeSheetAPIMessageService {
  /** (Re)starts the send cycle. */
  runTimsheetDataService(): void {}

  /** Ends the send cycle after a logout. */
  appLogout(): void {}
}
