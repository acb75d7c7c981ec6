import { Injectable, NgZone, inject } from '@angular/core';
import { timer } from 'rxjs';
import { FIRST_PAGE_TIME } from '../basics/first-page-time';
import { LogService } from '../basics/log.service';
import { CommonService } from './common.service';
import { MobileSecurityGroup } from './mobile-security-group';
import { MobileSecurityGroupAPIService } from './mobile-security-group-api.service';
import { MobileSecurityGroupDBService } from './mobile-security-group-db.service';
import { UserService } from './user.service';

/** What the technician may do. If the server has no groups, the defaults of a group apply. */
@Injectable({ providedIn: 'root' })
export class MobileSecurityGroupService {
  private readonly commonService = inject(CommonService);
  private readonly groups = inject(MobileSecurityGroupDBService);
  private readonly groupsAPIService = inject(MobileSecurityGroupAPIService);
  private readonly log = inject(LogService);
  private readonly userService = inject(UserService);
  private readonly zone = inject(NgZone);

  private userSecurityGroup?: Promise<MobileSecurityGroup>;

  isCompatibleWithMobileApi(): Promise<boolean> {
    return this.commonService.isMobileAPIVersionGTE('18.0');
  }

  getUserSecurityGroup(): Promise<MobileSecurityGroup> {
    this.userSecurityGroup ??= this.getFirst();
    return this.userSecurityGroup;
  }

  /** Whether the prices of items show, in the price book and on options. */
  async canViewPricing(): Promise<boolean> {
    return !!(await this.getUserSecurityGroup()).general.viewPricing;
  }

  /**
   * Reads the group from the server, which may take long with a weak signal. Meanwhile `getUserSecurityGroup` gives the
   * stored group.
   */
  loadUserSecurityGroup(): Promise<MobileSecurityGroup> {
    const loaded = this.load().catch(error => {
      this.log.err('loadUserSecurityGroup() is failed', error);
      return new MobileSecurityGroup();
    });
    const current = this.getStoredOr(() => loaded);
    this.userSecurityGroup = current;
    void loaded.then(() => {
      if (this.userSecurityGroup === current) this.userSecurityGroup = loaded;
    });
    return loaded;
  }

  /**
   * The group for the first page: the stored one, because a request would delay the page. It is refreshed a moment
   * later.
   */
  private getFirst(): Promise<MobileSecurityGroup> {
    const first = this.getStoredOr(() => this.loadUserSecurityGroup());
    const refresh = () => {
      if (this.userSecurityGroup === first) void this.loadUserSecurityGroup();
    };
    // Outside Angular's zone, because no page waits for the timer.
    this.zone.runOutsideAngular(() => timer(FIRST_PAGE_TIME).subscribe(refresh));
    return first;
  }

  private getStoredOr(load: () => Promise<MobileSecurityGroup>): Promise<MobileSecurityGroup> {
    return this.getStored().then(stored => stored ?? load(), load);
  }

  private async getStored(): Promise<MobileSecurityGroup | undefined> {
    const groupId = await this.userService.getSecurityGroupID();
    return groupId ? this.groups.getBytarVEXId(groupId) : undefined;
  }

  private async load(): Promise<MobileSecurityGroup> {
    const groupId = await this.userService.getSecurityGroupID();
    if (!groupId || !(await this.isCompatibleWithMobileApi())) return new MobileSecurityGroup();
    await this.groupsAPIService.downloadMobileSecurityGroupById(groupId);
    return (await this.groups.getBytarVEXId(groupId)) ?? new MobileSecurityGroup();
  }
}
