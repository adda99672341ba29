// The page "Sound" of the options. It also has rows for the gamepads, for example to switch their vibration off.
#pragma once

void SoundPage_Open();
