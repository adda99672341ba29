// Pages beside the rows of the adventure's pause menu: one for each hub, and two with totals.
#pragma once
#include "core/types.h"

inline constexpr i32 PausePages = 7;

void Pause_UpdatePages();                   // draws the page, which the left and right buttons change; call in each frame while the pause menu is open
void Pause_DrawPage(i32 page, i32 offset);  // page: 0 to 4 for the hubs, 5 and 6 for totals; offset: how far to the right of its usual place
// Where a page is drawn while one page replaces another. incoming: true for the new page, false for the old one. `Pause_SlideAt` takes the number of frames
// until the movement ends.
struct PageSlide {
    i32 offset;
    bool incoming;
};
PageSlide Pause_SlideAt(i32 framesLeft, i32 direction);
