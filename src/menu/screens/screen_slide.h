// Moves the full screens of the menus in and out.
#pragma once
#include "menu/menu_screens.h"

inline constexpr i32 SlideFrames = 12;  // in 1/30 s

void Slide_Begin(ScreenSlide& slide);
void Slide_Leave(ScreenSlide& slide, bool forward);
bool Slide_Step(ScreenSlide& slide);  // call once a frame; true: the screen has slid out
i32 Slide_Offset(const ScreenSlide& slide);
inline bool Slide_IsOpen(const ScreenSlide& slide) { return slide.stage == ScreenSlide::Open; }
