// What the pause menu of the adventure shows beside its rows: a page for each hub, and two that sum up.
#pragma once
#include "core/types.h"

inline constexpr i32 PausePages = 7;

void Pause_UpdatePages();                   // once a frame while the menu is open
void Pause_DrawPage(i32 page, i32 offset);  // moved to the right
// How far to the side a page stands while another takes its place, frames before the end. incoming: the new page.
struct PageSlide {
    i32 offset;
    bool incoming;
};
PageSlide Pause_SlideAt(i32 framesLeft, i32 direction);
