// Pictures that the console's video memory has no space for, such as portraits of custom racers. They are stored in the renderer's extra page.
#pragma once
#include "game/engine/formats/icon_format.h"
#include "renderer/draw_split.h"

// Marks in the upper bits of TextureLayout::page: for the renderer's extra page, and for models borrowed from other levels.
inline constexpr u16 ExtraPageMark = 0xC000, CratePage = 0xBC00;
inline bool ExtraPicture_IsPage(u16 page) {
    const u16 mark = page & u16(~(TexturePageLimit - 1));
    return mark == ExtraPageMark || mark == CratePage;
}

IconEntry ExtraPicture_Icon(const VramRect& rect);  // icon for a picture with 16-bit texels that `Gpu_LoadExtraPicture` has put into `rect`

// Both return null if there is no portrait.
const IconEntry* Portrait_Of(i32 character, i32 racer);  // `racer`: slot of a custom racer; -1: none
const IconEntry* Portrait_OfDriver(i32 driverId);
