// No stream file is read yet.
#include "psx/disc/xa_track.h"

bool Xa_ReadTrack(i32, i32, XaSectors&) { return false; }
