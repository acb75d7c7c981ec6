import {
  AfterViewInit,
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  EventEmitter,
  NgZone,
  OnDestroy,
  Output,
  ViewChild,
  inject,
} from '@angular/core';
import SignaturePad, { PointGroup } from 'signature_pad';

/** The field in which somebody signs with a finger. It has the proportions in which the office prints signatures. */
@Component({
  selector: 'signature-pad',
  template: '<canvas #canvas></canvas>',
  styleUrl: './signature-pad.component.scss',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class SignaturePadComponent implements AfterViewInit, OnDestroy {
  private readonly zone = inject(NgZone);

  /** A line was drawn, and the finger lifted. */
  @Output() readonly drawn = new EventEmitter<void>();

  @ViewChild('canvas') private readonly canvas!: ElementRef<HTMLCanvasElement>;

  private pad!: SignaturePad;
  private width = 0;
  private readonly resizing = new ResizeObserver(() => this.fit());

  ngAfterViewInit(): void {
    // Runs outside of Angular, so that the page is not checked at every move of the finger.
    this.zone.runOutsideAngular(() => (this.pad = new SignaturePad(this.canvas.nativeElement, { minWidth: 2 })));
    this.pad.addEventListener('endStroke', () => this.zone.run(() => this.drawn.emit()));
    this.resizing.observe(this.canvas.nativeElement);
  }

  ngOnDestroy(): void {
    this.resizing.disconnect();
    this.pad.off();
  }

  clear(): void {
    this.pad.clear();
  }

  /** The data URL of a PNG, null while the pad is empty. */
  getDrawing(): string | null {
    return this.pad.isEmpty() ? null : this.pad.toDataURL();
  }

  /** Makes the drawing as sharp as the screen. When the device was turned, the drawing is scaled to the new size. */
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

/** Scales a line. The times are scaled as well, because the speed of the finger decides how thick the line is. */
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
