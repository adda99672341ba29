/*
 * The first call keeps a copy of the block; later calls restore it.
 */
#include "game/world/race/game_vars.h"

#include "game/world/scene/mask_hint.h"

void GameVars_RestoreBlock() {
    HubBlock& block = FixedBlock_As<HubBlock, fixed_blocks::Hub>();
    static const HubBlock first = block;  // of the first call
    block = first;
}
