import { Injectable, inject } from '@angular/core';
import { environment } from '../../../environments/environment';
import { NumbersService } from '../../areas/prices/numbers.service';
import { LanguageService } from '../../base/basics/language.service';
import { LogService } from '../../base/basics/log.service';
import { User } from '../../base/server/user';
import { UserService } from '../../base/server/user.service';
import { CrashReportErrorHandler } from '../reports/crash-report-error-handler';

/** Fits the app to its user: language, currency, and who a crash report comes from. */
@Injectable({ providedIn: 'root' })
export class AppUserService {
  private readonly userService = inject(UserService);
  private readonly languageService = inject(LanguageService);
  private readonly numbersService = inject(NumbersService);
  private readonly crashReports = inject(CrashReportErrorHandler);
  private readonly logService = inject(LogService);

  async setUser(): Promise<User | null> {
    try {
      const user = await this.userService.get();
      if (user) this.adopt(user);
      return user;
    } catch (error) {
      this.logService.err('setUser() user.get failed.', error);
      return null;
    }
  }

  private adopt(user: User): void {
    const { email, name } = user;
    if (environment.NAME === 'prod')
      this.crashReports.setUser({ identifier: email, email, firstName: name, fullName: name });
    this.languageService.setLanguage(user.preferredLanguage);
    this.numbersService.setDefaultCurrency(user);
  }
}
