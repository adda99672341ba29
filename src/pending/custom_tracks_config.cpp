// No custom track is configured.
#include "tracks/runtime/custom_tracks_config.h"

void CustomTracksConfig_Load() {}
