// Pictures in full colour, which code paints.
#pragma once
#include "core/types.h"
#include <functional>
#include <string_view>
#include <vector>

struct Colour {
    float r = 0, g = 0, b = 0, a = 1;  // usually 0 to 1; `a` below 0.5: transparent
    Colour operator*(float f) const { return {r * f, g * f, b * f, a}; }
};
constexpr Colour rgb(u32 hex) { return {float(hex >> 16 & 255) / 255, float(hex >> 8 & 255) / 255, float(hex & 255) / 255, 1}; }
inline constexpr Colour SeeThrough{0, 0, 0, 0};
inline constexpr float NeverBlends = 2;  // value of `a`: the texel stays solid in translucent drawing, unless its colour is black
Colour mix(const Colour& from, const Colour& to, float share);
inline constexpr u16 SolidPixel = 0x8000;  // makes a black pixel visible, and lets translucent drawing blend a pixel
u16 Colour_Pixel(const Colour& colour);    // for the video memory; 0 is transparent
u32 Colour_Word(const Colour& colour);     // 0xAABBGGRR

struct Picture {
    int width = 0, height = 0;
    std::vector<Colour> texels;

    Picture() = default;
    Picture(int w, int h, Colour fill = SeeThrough) : width(w), height(h), texels(std::size_t(w * h), fill) {}
    Picture(int w, int h, const std::function<Colour(int x, int y)>& paint);

    Colour& at(int x, int y) { return texels[std::size_t(y * width + x)]; }
    const Colour& at(int x, int y) const { return texels[std::size_t(y * width + x)]; }
    void set(int x, int y, const Colour& colour);  // ignores points outside the picture
    void draw(const Picture& other, int x, int y, int scale = 1);
    void rect(int x, int y, int w, int h, const Colour& colour);
    void disc(float x, float y, float radius, const Colour& colour);
    void line(float x0, float y0, float x1, float y1, float thickness, const Colour& colour);
    // letters of 5 x 7 texels, 6 texels apart; `x`, `y`: top left corner of the first letter
    void text(std::string_view letters, int x, int y, const Colour& colour);
    Picture neverBlended() const;
    Picture outlined(const Colour& colour) const;  // adds a line one texel wide around everything drawn
    Picture part(int x, int y, int w, int h) const;
    // A texel is the mean of the painted texels in its block; see-through if less than half of the block is painted.
    Picture shrunk(int stepX, int stepY) const;
    Picture shrunk(int step) const { return shrunk(step, step); }
};

void Picture_Write(const Picture& picture, const char* path);  // writes a PNG file

// Soft noise from 0 to 1 that repeats after `size` texels. `cell`: size of the noise's grains; `size` must be a multiple of `cell`.
float Noise_At(int x, int y, int cell, int size, u32 seed);
float Noise_Layers(int x, int y, int cell, int size, u32 seed);  // like `Noise_At`, with grains of three sizes
u32 Noise_Hash(u32 a, u32 b, u32 seed);
