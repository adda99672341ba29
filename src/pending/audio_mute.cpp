// No sound is made yet.
#include "psx/spu/audio_mute.h"

void Audio_ApplyMute(bool, bool) {}
