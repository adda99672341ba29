// The picture's place in the program's window. The renderer sets it; input and text fields read it.
#pragma once

struct SDL_Window;

struct PixelRect {
    int x = 0, y = 0, width = 0, height = 0;
    bool empty() const { return width < 1 || height < 1; }
    friend bool operator==(const PixelRect&, const PixelRect&) = default;
};

struct WindowView {
    SDL_Window* window = nullptr;
    int pixelWidth = 0, pixelHeight = 0;      // size of the window, as last measured
    PixelRect picture;                        // the console's picture, in the window's pixels
    int displayWidth = 0, displayHeight = 0;  // size of the picture on the console
};
extern WindowView g_windowView;
