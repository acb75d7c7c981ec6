/** Tell the cost centres of a block apart, by their place. After the last they begin again. */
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

/** On the narrow bar the third would look like the first. */
export const SPLIT_BAR_COLOURS = Object.assign([...COST_CENTRE_COLOURS], { 2: '#7fc7af' });
