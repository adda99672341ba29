// Pictures that the console's video memory has no space for: portraits of custom racers, pictures in menus and others. They are stored in the renderer's extra
// page.
#pragma once
#include "game/engine/formats/icon_format.h"
#include "renderer/draw_split.h"

// Values of the upper bits of TextureLayout::page. ExtraPageMark: the texture is in the extra page. CratePage: the texture belongs to a model that is borrowed
// from another level of the disc.
inline constexpr u16 ExtraPageMark = 0xC000, CratePage = 0xBC00;
inline bool ExtraPicture_IsPage(u16 page) {
    const u16 mark = page & u16(~(TexturePageLimit - 1));
    return mark == ExtraPageMark || mark == CratePage;
}

// rect: the picture's place in the extra page; false: there is no renderer, or `rect` doesn't fit
bool ExtraPicture_Load(const VramRect& rect, const u16* texels);
IconEntry ExtraPicture_Icon(const VramRect& rect);  // icon for a picture with 16-bit texels that `ExtraPicture_Load` has put into `rect`

// ---- the face of a driver; null if the disc has none
const IconEntry* Portrait_Of(i32 character, i32 racer);  // racer: slot of a custom racer, whose own face is used if there is one; -1 for none
const IconEntry* Portrait_OfDriver(i32 driverId);
