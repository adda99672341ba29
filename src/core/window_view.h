// Where the game's picture is in the program's window.
#pragma once

struct SDL_Window;

struct PixelRect {
    int x = 0, y = 0, width = 0, height = 0;
    bool empty() const { return width < 1 || height < 1; }
    friend bool operator==(const PixelRect&, const PixelRect&) = default;
};

struct WindowView {
    SDL_Window* window = nullptr;
    int pixelWidth = 0, pixelHeight = 0;      // size of the window in pixels; SDL_GetWindowSize may count in larger units on a scaled desktop
    PixelRect picture;                        // place of the game's picture in the window, in pixels
    int displayWidth = 0, displayHeight = 0;  // size of the picture in the console's own pixels
};
extern WindowView g_windowView;
