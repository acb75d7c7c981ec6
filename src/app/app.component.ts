import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  HostListener,
  OnInit,
  ViewChild,
  ViewEncapsulation,
  inject,
} from '@angular/core';
import { IonApp } from '@ionic/angular/ion-app';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonMenu } from '@ionic/angular/ion-menu';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';
import { environment } from '../environments/environment';
import { LogService } from './base/basics/log.service';
import { BarcodeScannerService } from './base/device/barcode-scanner.service';
import { UserService } from './base/server/user.service';
import { AppEventsService } from './shell/session/app-events.service';
import { LogoutService } from './shell/session/logout.service';
import { ModuleNavigationService } from './shell/session/module-navigation.service';
import { ServiceRefreshService } from './shell/session/service-refresh.service';
import { SideMenuService } from './shell/session/side-menu.service';
import { StartUpService } from './shell/session/start-up.service';

/** The side menu, the page, and the frame over the camera image while a barcode is scanned. */
@Component({
  selector: 'app-root',
  templateUrl: './app.component.html',
  styleUrl: './app.component.scss',
  // The styles also have to reach elements outside this component, which a barcode scan shows and hides.
  encapsulation: ViewEncapsulation.None,
  imports: [
    IonApp,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonItem,
    IonLabel,
    IonList,
    IonMenu,
    IonRouterOutlet,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AppComponent implements OnInit {
  private readonly startUpService = inject(StartUpService);
  private readonly appEventsService = inject(AppEventsService);
  private readonly barcodeScanner = inject(BarcodeScannerService);
  private readonly logService = inject(LogService);
  protected readonly sideMenu = inject(SideMenuService);
  protected readonly userService = inject(UserService);
  protected readonly moduleNavigation = inject(ModuleNavigationService);
  protected readonly serviceRefresh = inject(ServiceRefreshService);
  protected readonly logoutService = inject(LogoutService);

  @ViewChild(IonRouterOutlet, { static: true }) private readonly outlet!: IonRouterOutlet;

  constructor() {
    // Ionic's fields keep the click of the real field to themselves, so only its way down can be heard.
    inject<ElementRef<HTMLElement>>(ElementRef).nativeElement.addEventListener('click', this.selectNumber, true);
  }

  ngOnInit(): void {
    this.movePagesInTurn();
    void this.startUpService.run();
  }

  /**
   * Lets a page change begin only when the one before has ended. Otherwise, going back twice while a page still comes
   * in leads to tabs that Ionic has hidden.
   */
  private movePagesInTurn(): void {
    const stack = this.outlet['stackCtrl'];
    const move = stack['wait'].bind(stack);
    stack['wait'] = async (task: () => Promise<unknown>) => {
      while (stack['runningTask']) await stack['runningTask'];
      return move(task);
    };
  }

  /** Gives a window its title as its name for screen readers. Ionic only takes a name that is known before it opens. */
  @HostListener('ionModalDidPresent', ['$event'])
  protected nameWindow(event: Event): void {
    const window = event.target as HTMLIonModalElement;
    const title = window.querySelector('ion-title, h1, h2')?.textContent?.trim();
    if (title) window.shadowRoot?.querySelector('[role="dialog"]')?.setAttribute('aria-label', title);
  }

  /**
   * Shows the page to screen readers again once all windows are closed. When two close together, Ionic takes neither
   * for the last one and leaves the page hidden.
   */
  @HostListener('ionActionSheetDidDismiss', ['$event'])
  @HostListener('ionAlertDidDismiss', ['$event'])
  @HostListener('ionLoadingDidDismiss', ['$event'])
  @HostListener('ionModalDidDismiss', ['$event'])
  @HostListener('ionPopoverDidDismiss', ['$event'])
  protected uncoverPage({ target: closed }: Event): void {
    const windows = document.querySelectorAll('ion-action-sheet, ion-alert, ion-loading, ion-modal, ion-popover');
    if ([...windows].some(other => other !== closed && !other.classList.contains('overlay-hidden'))) return;
    document.getElementById('main')?.removeAttribute('aria-hidden');
    document.body.classList.remove('backdrop-no-scroll');
  }

  /**
   * Selects the number in a field that gets the focus or is tapped again, so that what is typed replaces it. A field keeps
   * the focus when the keyboard closes.
   */
  @HostListener('focusin', ['$event'])
  protected selectNumber({ target: field }: Event): void {
    if (!(field instanceof HTMLInputElement) || !['decimal', 'numeric'].includes(field.inputMode)) return;
    field.select();
    // On an iPhone, the end of the tap that leads into the field would place the cursor.
    field.addEventListener('mouseup', end => end.preventDefault(), { once: true });
  }

  openHelpGuide(): Promise<void> {
    return this.appEventsService.launch(environment.HELP_GUIDE_URL);
  }

  stopScanner(): void {
    this.barcodeScanner
      .stopScan$()
      .subscribe({ error: error => this.logService.log('stopScanner() barcode.stopScan$ failed.', error) });
  }
}
