// The page for the volumes, stereo and the vibration of each pad.
#pragma once

void SoundPage_Open();
