// The constants that make karts drive as they do. Recorded runs depend on every one of them: they do not change.
#pragma once
#include "game/engine/driver.h"

struct KartStatRow {  // one field of the Driver
    const char* name;
    i32 place, size;
    i32 value[4];  // by EngineClass
};
inline constexpr int KartStatCount = 65;
extern const KartStatRow KartStatTable[KartStatCount];

struct KartSetupRow {  // a constant that the player sees and may change
    const char* name;
    i32 place, step, highest;
    i32 chain;  // CapabilityChain
};
inline constexpr int KartSetupCount = 4;
extern const KartSetupRow KartSetupTable[KartSetupCount];

struct TurboLevel {  // by the fire level that a boost has at least
    i32 fireLevel, speed;
};
i32 Kart_TurboSpeed(i32 fireLevel);  // that it adds to the top speed
