import { Injectable, inject } from '@angular/core';
import { Observable, catchError, defer, of } from 'rxjs';
import { ErrorService } from '../basics/error.service';
import { CommonService } from './common.service';

/** Features that need a newer server. */
@Injectable({ providedIn: 'root' })
export class FeatureFlagService {
  private readonly commonService = inject(CommonService);
  private readonly errorService = inject(ErrorService);

  private readonly featureFlags = {
    editSiteNotes: () => this.commonService.isMobileAPIVersionGTE('21'),
  };

  getFeatureFlags(): FeatureFlag[] {
    return Object.keys(this.featureFlags) as FeatureFlag[];
  }

  isEnabled$(name: FeatureFlag): Observable<boolean> {
    return defer(this.featureFlags[name]).pipe(
      catchError(error => {
        this.errorService.throw(this.errorService.errors.featureFlagServiceFailedToGetFlag, { name, error });
        return of(false);
      }),
    );
  }
}

type FeatureFlag = keyof FeatureFlagService['featureFlags'];
