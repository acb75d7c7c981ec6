import {
  add,
  calendar,
  call,
  caretDown,
  chevronForward,
  information,
  locationSharp,
  play,
  refresh,
  time,
  warning,
} from 'ionicons/icons';
import { addIcons } from './base/basics/icon';

// Those of the agendas: each icon that is read as a file holds up the first page.
addIcons({
  add,
  calendar,
  call,
  'caret-down': caretDown,
  'chevron-forward': chevronForward,
  information,
  'location-sharp': locationSharp,
  play,
  refresh,
  time,
  warning,
});
