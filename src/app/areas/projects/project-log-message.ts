import { local, model } from '../../base/store/model';

/** A line for the log of a job or quote, on its way to the server. */
export class ProjectLogMessage extends model({
  projectID: local<number | null>().as('Id'),
  companyID: local<number | null>(),
  isQuote: local<boolean>(),
  employeeID: local<number>(),
  message: local<string>(),
  moduleName: local<string>(),
  date: local<string>(),
}) {
  getTarVEXId(): null {
    return null;
  }
}
