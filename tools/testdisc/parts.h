// Builds karts and drivers from tables of simple shapes, in the colours of the racer.
#pragma once
#include "mesh.h"
#include <span>

enum class Tint : u8 { Paint, Trim, Suit, Skin, Top, Metal, Dark, White, Lamp, Count };
using Tints = Colour[std::size_t(Tint::Count)];

struct Part {
    enum Shape : u8 { Box, Tube, Ball } shape;
    Tint tint;
    Vec from, to;               // a box's corners; a tube's ends; a ball's centre and its radii
    double start = 0, end = 0;  // a box: how much its top is moved in on each side, in x and z; a tube: radii of its ends
    int sides = 6;
    bool pair = false;  // also adds the part's mirror image on the other side, for example a second exhaust pipe
};
void Parts_Add(Mesh& mesh, std::span<const Part> parts, const Tints& tints, const Vec& at = {});
