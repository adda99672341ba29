// How a disc arranges the record of a sky: its vertices and the triangles of its eight parts are certain, their order is not. Everybody else gets
// a Skybox.
#pragma once
#include "game/engine/formats/level_data.h"

inline constexpr u8 SkyForms = 24;

u32 SkyForm_Bytes(u8 form);
Skybox SkyForm_Read(const u32* record, u8 form);
std::optional<u8> SkyForm_Find(const LevelData& level, u32 offset);  // none: no sky begins there

inline u8& Level_SkyForm(LevelHeader& level) { return level.spare70[0]; }  // the gate fills it
inline Skybox Level_Sky(const LevelHeader& level) {
    return level.sky ? SkyForm_Read(reinterpret_cast<const u32*>(level.sky.get()), level.spare70[0]) : Skybox{};
}
