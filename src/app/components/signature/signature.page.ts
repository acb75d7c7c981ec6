import {
  AfterViewInit,
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  NgZone,
  OnDestroy,
  ViewChild,
  inject,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { ModalController } from '@ionic/angular/modal-controller';
import { TranslatePipe } from '@ngx-translate/core';
import SignaturePad, { PointGroup } from 'signature_pad';
import { PageHeaderComponent } from '../page-header/page-header.component';

/** The window that `SignatureService` opens. */
@Component({
  selector: 'page-signature',
  templateUrl: './signature.page.html',
  styleUrl: './signature.page.scss',
  imports: [IonButton, IonContent, IonFooter, IonToolbar, PageHeaderComponent, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class SignaturePage implements AfterViewInit, OnDestroy {
  private readonly zone = inject(NgZone);
  private readonly modalController = inject(ModalController);

  @ViewChild('canvas') private readonly canvas!: ElementRef<HTMLCanvasElement>;

  protected pad!: SignaturePad;
  private width = 0;
  private readonly resizing = new ResizeObserver(() => this.fit());

  ngAfterViewInit(): void {
    // The pages behind the window need not be checked at every move of the finger.
    this.zone.runOutsideAngular(() => (this.pad = new SignaturePad(this.canvas.nativeElement, { minWidth: 2 })));
    this.resizing.observe(this.canvas.nativeElement);
  }

  ngOnDestroy(): void {
    this.resizing.disconnect();
    this.pad.off();
  }

  protected save(): void {
    void this.modalController.dismiss(this.pad.isEmpty() ? null : this.pad.toDataURL());
  }

  /** Draws in the pixels of the screen, and redraws what is there when the device was turned. */
  private fit(): void {
    const canvas = this.canvas.nativeElement;
    const { clientWidth, clientHeight } = canvas;
    const scale = clientWidth / this.width;
    this.width = clientWidth;
    canvas.width = clientWidth * devicePixelRatio;
    canvas.height = clientHeight * devicePixelRatio;
    canvas.getContext('2d')!.scale(devicePixelRatio, devicePixelRatio);
    this.pad.fromData(this.pad.toData().map(stroke => enlarge(stroke, scale)));
  }
}

/** The faster a finger went, the thinner its line; with the time enlarged as well, it went as fast as before. */
function enlarge(stroke: PointGroup, scale: number): PointGroup {
  return {
    ...stroke,
    minWidth: stroke.minWidth * scale,
    maxWidth: stroke.maxWidth * scale,
    points: stroke.points.map(({ x, y, time, pressure }) => ({
      x: x * scale,
      y: y * scale,
      time: time * scale,
      pressure,
    })),
  };
}
