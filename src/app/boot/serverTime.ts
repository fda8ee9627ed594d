// Comes before whatever notes a time.

import { replaceClock, serverClock } from "#core/device/serverClock";

replaceClock(() => serverClock.now());
