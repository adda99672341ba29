/*
 * Adds each part of a table to a mesh as a box, tube or ball, moved by `at` and coloured through
 * `tints`. A part marked as a pair is added a second time, mirrored in x, by a nested call.
 */
#include "parts.h"

static Part mirrored(Part part) {
    const double left = part.from.x, right = part.to.x;
    // A box's corners also trade places, so that `from.x` stays the lower one: 2 to 5 becomes -5
    // to -2. A ball keeps `to`, which holds its radii.
    part.from.x = part.shape == Part::Box ? -right : -left;
    if (part.shape != Part::Ball) part.to.x = part.shape == Part::Box ? -left : -right;
    // Without this, `Parts_Add` would mirror the copy again without end.
    part.pair = false;
    return part;
}

void Parts_Add(Mesh& mesh, std::span<const Part> parts, const Tints& tints, const Vec& at) {
    for (const Part& part : parts) {
        const Colour& colour = tints[std::size_t(part.tint)];
        switch (part.shape) {
        case Part::Box: mesh.block(at + part.from, at + part.to, colour, part.start, part.end); break;
        case Part::Tube: mesh.tube(at + part.from, at + part.to, part.start, part.end, part.sides, colour); break;
        case Part::Ball: mesh.ball(at + part.from, part.to, colour, part.sides, part.sides > 7 ? 4 : part.sides > 5 ? 3 : part.sides > 4 ? 2 : 1); break;
        }
        if (part.pair) {
            const Part other = mirrored(part);
            Parts_Add(mesh, {&other, 1}, tints, at);
        }
    }
}
