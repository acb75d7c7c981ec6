/** The arguments of `Element.animate`. A height or width of `auto` stands for the element's own in pixels. */
type Motion = [frames: Keyframe[], timing: KeyframeAnimationOptions];

export interface Transition {
  enter?: Motion;
  leave?: Motion;
}

// A property that a frame leaves out has the value that the element has at that moment. So a motion that interrupts
// another one begins where that one was.
const OPEN: Keyframe = { height: 'auto', overflow: 'hidden' };
const SHUT: Keyframe = { height: 0, marginBlock: 0, paddingBlock: 0, opacity: 0, overflow: 'hidden' };
const WIDE: Keyframe = { width: 'auto', overflow: 'hidden' };
const NARROW: Keyframe = { width: 0, opacity: 0, overflow: 'hidden' };
const CLEAR: Keyframe = { opacity: 0 };
const AT_LEFT: Keyframe = { translate: '-300px', opacity: 0 };
const AT_RIGHT: Keyframe = { translate: '300px', opacity: 0 };
const OUT_OF_FLOW: Keyframe = { position: 'absolute', width: 'auto' };
/** For an element that leaves: it covers its successor, at the top of the nearest positioned element around both. */
const ON_TOP: Keyframe = { ...OUT_OF_FLOW, top: 0, zIndex: 20 };

const GLIDE = 'cubic-bezier(0.165, 0.84, 0.44, 1)';

/** For a panel that its page holds open or shut: `@if (jobState === 'shown') {<div animate="jobState">…`. */
const panel: Transition = {
  enter: [[SHUT, OPEN], { duration: 100, easing: 'ease-in-out' }],
  leave: [[OPEN, SHUT], { duration: 100, easing: 'ease-in-out' }],
};

/** How parts of a page come and go, by the names that templates give to `animate`. */
export const TransitionAnimationSlide = {
  enterAnimationSlidedownLarge: {
    enter: [[SHUT, OPEN], { duration: 300, easing: GLIDE }],
    leave: [[OPEN, SHUT], { duration: 300, easing: 'ease' }],
  },
  enterAnimationSlidedown: {
    enter: [[SHUT, OPEN], { duration: 150, easing: 'ease' }],
    leave: [[OPEN, SHUT], { duration: 150, easing: 'ease' }],
  },
  enterAnimationWidth: {
    enter: [[NARROW, WIDE], { duration: 150, easing: 'ease' }],
    leave: [[WIDE, NARROW], { duration: 150, easing: 'ease' }],
  },
  enterAnimationSlidedownWidth: {
    enter: [
      [
        { ...SHUT, ...NARROW },
        { ...OPEN, ...WIDE },
      ],
      { duration: 150, easing: 'ease' },
    ],
    leave: [
      [
        { ...OPEN, ...WIDE, easing: 'ease' },
        { ...OPEN, width: '35px', opacity: 1, easing: 'ease' },
        { ...SHUT, width: '35px' },
      ],
      { duration: 300 },
    ],
  },
  // The element leaves at once, without a motion.
  enterAnimationSlidedownIn: {
    enter: [[SHUT, OPEN], { duration: 150, easing: 'ease' }],
  },
  enterAnimationSlidedownDelay: {
    enter: [[SHUT, OPEN], { delay: 150, duration: 150, easing: 'ease-out' }],
    leave: [[OPEN, SHUT], { delay: 150, duration: 300, easing: 'ease-in' }],
  },
  enterAnimationUpAndIn: {
    enter: [[{ translate: '0 50px', opacity: 0 }, {}], { duration: 500, easing: GLIDE }],
    leave: [[{}, CLEAR], { duration: 150 }],
  },
  enterAnimationFade: {
    enter: [[CLEAR, {}], { duration: 200 }],
    leave: [[{}, CLEAR], { duration: 200 }],
  },
  enterAnimationFadeSwitch: {
    leave: [[ON_TOP, { ...ON_TOP, opacity: 0 }], { duration: 200 }],
  },
  enterAnimationFadeSwitchAndMove: {
    leave: [[ON_TOP, { ...ON_TOP, top: '70px', opacity: 0 }], { duration: 300 }],
  },
  enterAnimationSlideFromLeft: {
    enter: [[AT_LEFT, {}], { duration: 150, easing: 'ease' }],
    leave: [[{}, AT_LEFT], { duration: 150, easing: 'ease' }],
  },
  enterAnimationSlideFromRight: {
    enter: [[AT_RIGHT, {}], { duration: 150, easing: 'ease' }],
    leave: [[{}, AT_RIGHT], { duration: 150, easing: 'ease' }],
  },
  enterAnimationSlidePassed: {
    enter: [[AT_RIGHT, {}], { duration: 200, easing: 'ease' }],
    leave: [[OUT_OF_FLOW, { ...OUT_OF_FLOW, ...AT_LEFT }], { duration: 200, easing: 'ease' }],
  },
  // For a row of assets that opens or closes: what showed before fades out first, then the new view fades in.
  enterAnimationAssetOpen: {
    enter: [
      [
        { ...SHUT, easing: 'ease-in-out' },
        { ...OPEN, opacity: 0, offset: 100 / 350 },
        { ...OPEN, opacity: 0, offset: 250 / 350, easing: 'ease-in-out' },
        OPEN,
      ],
      { duration: 350 },
    ],
    leave: [
      [
        OPEN,
        { ...OPEN, opacity: 0, offset: 100 / 350 },
        { ...OPEN, opacity: 0, offset: 250 / 350, easing: 'ease-in' },
        SHUT,
      ],
      { duration: 350 },
    ],
  },
  enterAnimationAssetClosed: {
    enter: [
      [{ ...OUT_OF_FLOW, opacity: 0 }, { ...OUT_OF_FLOW, opacity: 0, offset: 250 / 350, easing: 'ease-out' }, {}],
      { duration: 350 },
    ],
    leave: [[{}, CLEAR], { duration: 100 }],
  },
  animationSwirlInOut: {
    enter: [[{}, { scale: '1.25 0.75' }, { scale: '1.15 0.85' }, { scale: '1.05 0.95' }, {}], { duration: 300 }],
    leave: [[{ zIndex: 100 }, { zIndex: 100, translate: '250px', opacity: 0 }], { duration: 300 }],
  },
  memberState: panel,
  jobState: panel,
  jobDes: panel,
  costDes: panel,
} satisfies Record<string, Transition>;

export type AnimationName = keyof typeof TransitionAnimationSlide;
