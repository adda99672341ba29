// Builds karts and drivers from tables of simple shapes.
#pragma once
#include "mesh.h"
#include <span>

enum class Tint : u8 { Paint, Trim, Suit, Skin, Top, Metal, Dark, White, Lamp, Count };
using Tints = Colour[std::size_t(Tint::Count)];

struct Part {
    enum Shape : u8 { Box, Tube, Ball } shape;
    Tint tint;
    Vec from, to;               // a box's corners; a tube's ends; a ball's centre and radii
    double start = 0, end = 0;  // a box: how much the top is moved in, in x and z; a tube: radii of its ends
    int sides = 6;
    bool pair = false;  // also adds the mirror image on the other side
};
void Parts_Add(Mesh& mesh, std::span<const Part> parts, const Tints& tints, const Vec& at = {});
