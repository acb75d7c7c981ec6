import { AnimationCallbackEvent, Directive, Input } from '@angular/core';
import { AnimationName, Transition, TransitionAnimationSlide } from './transition-animation-slide';

/**
 * The elements that are moving. Whatever comes or goes within one of them moves along with it, without a motion of its
 * own.
 */
const moving = new Set<Element>();

let nextFrame: Promise<void> | undefined;

/** Moves an element of an `@if` or `@for` as it comes and goes: `<ion-item animate="enterAnimationSlidedown">`. */
@Directive({
  selector: '[animate]',
  host: { '(animate.enter)': "play('enter', $event)", '(animate.leave)': "play('leave', $event)" },
})
export class AnimateDirective {
  @Input({ required: true }) animate!: AnimationName;

  protected async play(phase: keyof Transition, { target, animationComplete }: AnimationCallbackEvent): Promise<void> {
    const transition: Transition = TransitionAnimationSlide[this.animate];
    const motion = transition[phase];
    const isTakenAlong = [...moving].some(element => element !== target && element.contains(target));
    // While the app is out of sight, a motion never ends, and an element that leaves would stay. So it leaves without
    // one.
    const isUnwanted = document.hidden || matchMedia('(prefers-reduced-motion: reduce)').matches;
    if (!motion || isTakenAlong || isUnwanted) return animationComplete();

    // Reading a size after a change lays out the whole page anew. So elements that come or go together take each step
    // together: all are shown, then all are measured, then all move.
    moving.add(target);
    const [frames, timing] = motion;
    if (phase === 'enter') {
      // Ionic's elements have no size until they have drawn themselves, which they do before the next frame.
      const waiting = target.animate([frames[0], frames[0]], 1000);
      nextFrame ??= new Promise(requestAnimationFrame).then(() => void (nextFrame = undefined));
      await nextFrame;
      waiting.cancel();
      await Promise.resolve();
    }
    const size = getComputedStyle(target);
    const measured = frames.map(frame => ({
      ...frame,
      ...(frame['height'] === 'auto' && { height: size.height }),
      ...(frame['width'] === 'auto' && { width: size.width }),
    }));
    await Promise.resolve();
    const animation = target.animate(measured, { ...timing, fill: phase === 'enter' ? 'backwards' : 'both' });
    animation.onfinish = () => {
      moving.delete(target);
      animationComplete();
    };
  }
}
