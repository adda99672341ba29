// No sound archive is read yet.
#include "game/engine/sound_load.h"

int Sound_LoadArchiveHeader(const char*) { return 0; }
int Sound_LoadBankStep() { return 1; }
int Music_LoadSequenceStep() { return 1; }
void Sound_LoadBanksAtBoot() {}
