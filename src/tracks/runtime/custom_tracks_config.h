// Which custom tracks take the place of the game's own: the section [CustomTracks] of config.ini.
#pragma once

void CustomTracksConfig_Load();
