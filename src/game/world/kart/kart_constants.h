// The constants of driving. Never edit these values: recorded runs depend on them.
#pragma once
#include "game/engine/driver.h"

struct KartStatRow {  // a field of Driver::stats, with its values
    const char* name;
    i32 place, size;
    i32 value[4];  // by EngineClass
};
inline constexpr int KartStatCount = 65;
extern const KartStatRow KartStatTable[KartStatCount];

struct KartSetupRow {  // a constant that players see in the setup screen, and may change there
    const char* name;
    i32 place, step;
    i32 lowest, highest;
    i32 chain;  // CapabilityChain, whose constants change together
};
inline constexpr int KartSetupCount = 4;
extern const KartSetupRow KartSetupTable[KartSetupCount];

struct TurboLevel {  // speed: what the boost adds to the kart's top speed; fireLevel: the least fire level for this speed
    i32 fireLevel, speed;
};
i32 Kart_TurboSpeed(i32 fireLevel);  // speed that a boost adds to the kart's top speed. fireLevel: strength of the boost, as for `Kart_AddTurbo`
