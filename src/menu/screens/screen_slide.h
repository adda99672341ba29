// Moves the full screens of the menus in from the side, and out again.
#pragma once
#include "menu/menu_screens.h"

inline constexpr i32 SlideFrames = 12;  // frames at 30 a second; a screen takes this long to slide in or out

void Slide_Begin(ScreenSlide& slide);
void Slide_Leave(ScreenSlide& slide, bool forward);
bool Slide_Step(ScreenSlide& slide);  // call once a frame; true: the screen has slid out, so the next one can open
i32 Slide_Offset(const ScreenSlide& slide);
inline bool Slide_IsOpen(const ScreenSlide& slide) { return slide.stage == ScreenSlide::Open; }
