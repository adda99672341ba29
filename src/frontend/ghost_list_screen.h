// The ghosts of the chosen track, of which one is raced against or, in the replay viewer, watched.
#pragma once

bool GhostListScreen_Open();  // false: the card holds none that this race could use
