/*
 * Swaps a primitive's whole-pixel positions for precise ones from the cache, gives it depths if
 * every vertex has a usable one, and sets its colours. `PreciseVertex_ApplyToPrimitive` must run
 * first: for debugging it leaves a tint request in `s_highlight`, which `PolyDump_SetColours`
 * carries out for the same vertex pointer once the packet's colours are written. While a dump file
 * is open, the three functions also print their values there.
 */
#include "psx/gpu/precise_primitive.h"

#include "core/dev_dump.h"
#include "psx/gpu/vertex_setup.h"
#include "psx/gte/gte.h"
#include "psx/gte/precision_cache.h"

#include <SDL3/SDL_timer.h>
#include <cmath>
#include <cstdio>
#include <cstdlib>

namespace {
enum PgeoDebug { DebugOff, DebugTint, DebugAlternate, DebugRetail, DebugTags };

// The first four values are rows of `TintColour`; from `TagTint` on, the rest is a row of
// `TagColour`.
enum Tint { NoTint, SomeFound, NoneFound, AsOnTheConsole, TagTint = 100 };
constexpr u8 TintColour[][3] = {{0, 0, 0}, {255, 0, 0}, {0, 0, 255}, {0, 255, 0}};
constexpr int TagCount = 12;
constexpr u8 TagColour[TagCount][3] = {{255, 80, 80}, {255, 80, 80}, {255, 255, 0},   {255, 255, 0},   {0, 255, 0},   {0, 255, 0},
                                       {0, 255, 255}, {0, 255, 255}, {160, 160, 255}, {160, 160, 255}, {255, 140, 0}, {255, 255, 255}};

struct {
    const RenderVertex* primitive;
    int tint;
} s_highlight;

// Reads the variable once, at the first call. Without it, or with text that isn't a number, the
// mode is 0, `DebugOff`.
int pgeoDebug() {
    static const int mode = [] {
        const char* const text = std::getenv("VEK_PGEO_DEBUG");
        return text ? std::atoi(text) : 0;
    }();
    return mode;
}

struct PreciseUse {
    bool position, depth, retail;
};
PreciseUse preciseUse() {
    constexpr u64 Period = 2500;  // ms
    const int debug = pgeoDebug();
    // `DebugAlternate` changes every 2.5 seconds: at 3000 ms the quotient is 1, which is odd, so
    // the console's look is shown.
    if (debug == DebugRetail || (debug == DebugAlternate && SDL_GetTicks() / Period % 2)) return {false, false, true};
    return {PgeoMode == 1 || PgeoMode == 2, PgeoMode == 2 || PgeoMode == 3, false};
}

using FoundPositions = const PreciseScreenEntry* [4];

// Runs after the positions are replaced, so it prints the final ones, without the origin. Depth -1
// stands for a vertex that wasn't found.
void dumpPositions(std::FILE* file, const RenderVertex* v, std::span<const u32* const> xy, const FoundPositions& found, float originX, float originY) {
    std::fprintf(file, "%d %d", DevDump_TagOf(xy[0]), int(xy.size()));
    for (std::size_t i = 0; i < xy.size(); ++i)
        std::fprintf(file, " %d %d %.4f %.4f %.4f", i16(*xy[i]), i16(*xy[i] >> 16), double(v[i].x - originX), double(v[i].y - originY),
                     found[i] ? double(found[i]->depth) : -1.0);
    if (const char* const name = DevDump_FindRange(xy[0])) std::fprintf(file, " @%s", name);
    std::fputc('\n', file);
}

void requestHighlight(const RenderVertex* v, const u32* firstWord, std::size_t found, std::size_t count, bool retail) {
    const int tag = pgeoDebug() == DebugTags ? DevDump_TagOf(firstWord) : -1;
    // With 3 of 4 vertices found this gives `SomeFound`, red; a valid tag in `DebugTags` mode
    // takes its place.
    const int state = found == count ? (retail ? AsOnTheConsole : NoTint) : found ? SomeFound : NoneFound;
    s_highlight = {v, tag >= 0 && tag < TagCount ? TagTint + tag : state};
}

void applyHighlight(RenderVertex* v, std::size_t count) {
    if (s_highlight.primitive != v) return;
    const int tint = s_highlight.tint;
    // Cleared before the colours change, so that a later primitive at the same place in the batch
    // isn't tinted by an old request.
    s_highlight = {};
    if (tint == NoTint) return;
    const u8* const colour = tint >= TagTint ? TagColour[tint - TagTint] : TintColour[tint];
    for (std::size_t i = 0; i < count; ++i) {
        v[i].red = colour[0];
        v[i].green = colour[1];
        v[i].blue = colour[2];
    }
}
}  // namespace

void PreciseVertex_ApplyToPrimitive(RenderVertex* v, std::span<const u32* const> xy, float originX, float originY) {
    constexpr float Nearest = 4;
    const PreciseUse use = preciseUse();
    FoundPositions found = {};
    std::size_t foundCount = 0;
    bool depth = use.depth;
    for (std::size_t i = 0; i < xy.size(); ++i) {
        found[i] = PrecisionCache_FindXY(xy[i], *xy[i]);
        // One vertex that is missing, not finite or nearer than 4 turns this off for the rest of
        // the loop.
        depth = depth && found[i] && std::isfinite(found[i]->depth) && found[i]->depth >= Nearest;
        if (!found[i]) continue;
        ++foundCount;
        if (!use.position) continue;
        v[i].x = found[i]->x + originX;
        v[i].y = found[i]->y + originY;
    }
    // Needs a second loop: only now is it known that every `found[i]` is set.
    if (depth)
        for (std::size_t i = 0; i < xy.size(); ++i) v[i].depth = found[i]->depth;
    if (std::FILE* const file = DevDump_OpenPolysFile()) dumpPositions(file, v, xy, found, originX, originY);
    if (pgeoDebug()) requestHighlight(v, xy[0], foundCount, xy.size(), use.retail);
}

void PolyDump_SetColours(RenderVertex* v, std::span<const u32> rgb) {
    for (std::size_t i = 0; i < rgb.size(); ++i) {
        v[i].red = u8(rgb[i]);
        v[i].green = u8(rgb[i] >> 8);
        v[i].blue = u8(rgb[i] >> 16);
        v[i].alpha = 255;
    }
    // Printed before the tint, so the dump keeps the packet's own colours.
    if (std::FILE* const file = DevDump_OpenPolysFile()) {
        std::fputc('C', file);
        for (std::size_t i = 0; i < rgb.size(); ++i) std::fprintf(file, " %d %d %d", v[i].red, v[i].green, v[i].blue);
        std::fputc('\n', file);
    }
    applyHighlight(v, rgb.size());
}

void PolyDump_Texture(const RenderVertex* v, int count, const TextureWords& words) {
    std::FILE* const file = DevDump_OpenPolysFile();
    if (!file) return;
    std::fprintf(file, "T %04x %04x", words.page, words.palette);
    for (int i = 0; i < count; ++i) std::fprintf(file, " %d %d", v[i].u, v[i].v);
    std::fputc('\n', file);
}
