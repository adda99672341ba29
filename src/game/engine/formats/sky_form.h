// Reads the record of a level's sky, whose words have another order on some discs. A form is the number of such an order.
#pragma once
#include "game/engine/formats/level_data.h"

inline constexpr u8 SkyForms = 24;

u32 SkyForm_Bytes(u8 form);
Skybox SkyForm_Read(const u32* record, u8 form);
std::optional<u8> SkyForm_Find(const LevelData& level, u32 offset);  // returns the number of the sky's form; none: no sky begins at the offset

inline u8& Level_SkyForm(LevelHeader& level) { return level.spare70[0]; }  // form of the level's sky, stored in a spare byte by the level gate
inline Skybox Level_Sky(const LevelHeader& level) {
    return level.sky ? SkyForm_Read(reinterpret_cast<const u32*>(level.sky.get()), level.spare70[0]) : Skybox{};
}
