// Custom tracks bring no music.
#include "game/engine/sound/custom_music.h"

void CustomMusic_ReleaseArchives() {}
