// Volumes, stereo and the vibration of each pad.
#pragma once

void SoundPage_Open();
