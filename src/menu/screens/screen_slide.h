// Moves the full screens of the menus in from the side, and out again.
#pragma once
#include "menu/menu_screens.h"

inline constexpr i32 SlideFrames = 12;  // duration of a slide at 30 frames a second

void Slide_Begin(ScreenSlide& slide);
void Slide_Leave(ScreenSlide& slide, bool forward);
bool Slide_Step(ScreenSlide& slide);  // once a frame; true when the screen is gone
i32 Slide_Offset(const ScreenSlide& slide);
inline bool Slide_IsOpen(const ScreenSlide& slide) { return slide.stage == ScreenSlide::Open; }
