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

// The icons of the agendas are part of the code, because each icon that is read as a file delays the first page.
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
