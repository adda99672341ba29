// Shapes and filters of the picture.
#pragma once

// Defines the picture's shapes and filters; a setting stores a shape's position or a filter's
// number, so their order matters.
struct PictureShape {
    const char* name;
    int width, height;
};
inline constexpr PictureShape PictureShapes[] = {{"4:3", 4, 3}, {"16:9", 16, 9}, {"16:10", 16, 10}, {"21:9", 64, 27}};

enum class ScreenFilter { Smooth, Sharp, SharpBilinear, Fxaa, Scanlines, Crt, Lcd, Count };
enum class ColourFilter { Off, Greyscale, Sepia, Negative, Vignette, Protanopia, Deuteranopia, Count };
