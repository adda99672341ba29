// No custom racer is installed.
#include "game/engine/racer_voice.h"

const RacerVoiceSample* RacerVoice_SampleFor(i32, i32) { return nullptr; }
i32 Kart_RacerSlotForDriver(i32) { return -1; }
