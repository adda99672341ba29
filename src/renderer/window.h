// The program's window and its OpenGL context.
#pragma once
#include "core/types.h"

constexpr i32 kNoWindowPosition = -1000000;
struct WindowPlacement {  // the position and size that the window last had while it was neither full screen nor maximized
    i32 x = kNoWindowPosition, y = kNoWindowPosition, width = 0, height = 0;
    u8 maximized = 0;
    bool hasSize() const { return width >= 200 && width <= 16384 && height >= 200 && height <= 16384; }
};
extern WindowPlacement g_windowPlacement;

// also opens the window; takes its size from g_windowPlacement or, if that has none, from g_windowView
bool NativeRenderer_InitialiseGLContext(const char* title, bool fullscreen);
void Window_RefreshPixelSize();
bool Window_SetSwapMode(int mode);      // vertical sync: 0 off, 1 on, 2 adaptive, or on if the driver can't do that; false: the driver refused
extern bool (*g_setSwapInterval)(int);  // SDL_GL_SetSwapInterval; a variable, so that tests can replace the function
void Window_Close();                    // also frees everything that the renderer has in the window's context
