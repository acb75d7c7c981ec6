/**
 * The colours that tell the cost centres of a block apart, in the order of the cost centres. After the last colour, the
 * first one follows again.
 */
export const COST_CENTRE_COLOURS = [
  '#b1e9e5',
  '#f1eeb6',
  '#93e7cb',
  '#eafc85',
  '#d9ceb2',
  '#f4eeea',
  '#f2c7bb',
  '#a7cab6',
  '#ffa2a1',
  '#f0eb96',
];

/** The colours of the narrow split bar, where the third of the usual ones would look like the first. */
export const SPLIT_BAR_COLOURS = Object.assign([...COST_CENTRE_COLOURS], { 2: '#7fc7af' });
