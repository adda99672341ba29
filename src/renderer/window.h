// The program's window and its OpenGL context.
#pragma once
#include "core/types.h"

constexpr i32 kNoWindowPosition = -1000000;
struct WindowPlacement {  // `x` to `height`: place of the window while it was neither full screen nor maximized
    i32 x = kNoWindowPosition, y = kNoWindowPosition, width = 0, height = 0;
    u8 maximized = 0;
    bool hasSize() const { return width >= 200 && width <= 16384 && height >= 200 && height <= 16384; }
};
extern WindowPlacement g_windowPlacement;

// also opens the window
bool NativeRenderer_InitialiseGLContext(const char* title, bool fullscreen);
void Window_RefreshPixelSize();
bool Window_SetSwapMode(int mode);      // vertical sync: 0 off, 1 on, 2 adaptive if possible; false: the driver refused
extern bool (*g_setSwapInterval)(int);  // a variable, so that tests can replace the function
void Window_Close();                    // also frees everything that the renderer has in the window's context
