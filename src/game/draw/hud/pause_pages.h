// Pages with prizes and totals beside the pause menu of a hub.
#pragma once
#include "core/types.h"

inline constexpr i32 PausePages = 7;

void Pause_UpdatePages();                   // call in each frame while a hub shows its pause menu
void Pause_DrawPage(i32 page, i32 offset);  // page: 0 to 4 for the hubs, 5 and 6 for totals; offset: how far to the right of its usual place
// Place of a page while one page replaces another. `incoming`: the new page is drawn, not the old one. `framesLeft`: frames until the change ends.
struct PageSlide {
    i32 offset;
    bool incoming;
};
PageSlide Pause_SlideAt(i32 framesLeft, i32 direction);
