import { addIcons } from 'ionicons';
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

// Those of the agendas: each icon that is read as a file holds up the first page.
addIcons({ add, calendar, call, caretDown, chevronForward, information, locationSharp, play, refresh, time, warning });
