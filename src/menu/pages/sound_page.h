// The page for volumes, stereo and settings of the pads.
#pragma once

void SoundPage_Open();
