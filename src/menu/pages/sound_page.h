// The page "Sound" of the options.
#pragma once

void SoundPage_Open();
