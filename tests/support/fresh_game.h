// Puts the game into a known state for a test.
#pragma once
#include "core/ids/level.h"
#include "game/engine/fixed_math.h"
#include "game/engine/game_globals.h"
#include "game/engine/mempack.h"
#include "psx/spu/audio.h"

#include <cstring>

struct FreshGame {
    explicit FreshGame(u8 players = 1, i32 level = ids::Level::DustbowlGorge, u32 gameMode = 0) {
        std::memset(static_cast<void*>(&Globals()), 0, sizeof(GameStatics));
        fps60Mode = 0;
        Audio_SetQueuedMode(true);  // the game makes its sound itself, so that no run depends on the sound device
        MemPack_InitNative();
        Globals().gameState = &Game();
        Game().playerCount = players;
        Game().levelId = level;
        Game().gameMode = gameMode;
    }
};

struct FreshLevel : FreshGame {
    explicit FreshLevel(u8 players = 1, i32 level = ids::Level::DustbowlGorge, u32 gameMode = 0) : FreshGame(players, level, gameMode) {
        Pools_SetupForLevel(Game());
    }
};
