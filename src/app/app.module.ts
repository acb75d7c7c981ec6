import { APP_BASE_HREF } from '@angular/common';
import { NgModule, provideZoneChangeDetection } from '@angular/core';
import { BrowserModule } from '@angular/platform-browser';
import { RouteReuseStrategy } from '@angular/router';
import { IonicRouteStrategy } from '@ionic/angular/ionic-route-strategy';
import { provideMissingTranslationHandler, provideTranslateLoader, provideTranslateService } from '@ngx-translate/core';
import { AppComponent } from './app.component';
import { EnglishText } from './base/basics/english-text';
import { provideIonic } from './base/basics/ionic';
import { TextsLoader } from './base/basics/texts-loader';
import { CoreModule } from './core.module';
import { StartRoutingModule } from './start-routing.module';

@NgModule({
  imports: [BrowserModule, AppComponent, CoreModule, StartRoutingModule],
  providers: [
    provideZoneChangeDetection({ eventCoalescing: true, runCoalescing: true }),
    provideIonic(),
    provideTranslateService({
      loader: provideTranslateLoader(TextsLoader),
      missingTranslationHandler: provideMissingTranslationHandler(EnglishText),
    }),
    { provide: RouteReuseStrategy, useClass: IonicRouteStrategy },
    { provide: APP_BASE_HREF, useValue: '/' },
  ],
  bootstrap: [AppComponent],
})
export class AppModule {}
