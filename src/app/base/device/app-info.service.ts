import { Injectable } from '@angular/core';
import { App, AppInfo } from '@capacitor/app';
import { Observable } from 'rxjs';
import { native$ } from './native';

@Injectable({ providedIn: 'root' })
export class AppInfoService {
  getInfo$(): Observable<AppInfo> {
    return native$('App.getInfo$', () => App.getInfo());
  }
}
