// Custom tracks bring no music.
#include "game/engine/custom_music.h"

void CustomMusic_ReleaseArchives() {}
