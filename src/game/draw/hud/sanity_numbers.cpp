/*
 * Draws small texts at places in the world, by projecting a point into a view and writing a label
 * there. SanityNumbers_Draw does this each time it is called for the unchecked entries, in a
 * single player's race that is running.
 */
#include "game/draw/hud/sanity_numbers.h"

#include "core/ids/game_mode.h"
#include "core/ids/icon.h"
#include "core/ids/object.h"
#include "core/settings.h"
#include "game/asks/crates.h"
#include "game/draw/hud/hud_layout.h"
#include "game/engine/game_globals.h"
#include "game/engine/view/view_point.h"

#include <cstdio>

using namespace ids;

namespace {
bool mayDraw(const GameState& game) {
    return g_settings.sanityNumbers && game.startCountdown <= 0 && game.playerCount == 1 && !(game.gameMode & (GameMode::AnyPause | GameMode::RaceOver));
}
}  // namespace

void World_DrawLabel(const CameraView& view, const LVec3& at, const char* text) {
    constexpr i32 Nearest = 100, Farthest = 1499;
    const ViewPoint point = View_LoadAndProject(view, at);
    if (!point.valid || point.depth < Nearest || point.depth > Farthest) return;
    if (point.x() < 0 || point.x() >= view.width || point.y() < 0 || point.y() >= view.height) return;
    Hud_DrawLabel(text, view.x + point.x(), view.y + point.y(), TextColour::AlignCentre | TextColour::White);
}

void World_DrawLabel(const CameraView& view, const LVec3& at, u32 number) {
    // Room for three digits and the terminator, hence the remainder: 1234 shows as 234, and 1005
    // as 5.
    char text[4];
    std::snprintf(text, sizeof text, "%u", number % 1000);
    World_DrawLabel(view, at, text);
}

void SanityNumbers_Draw() {
    constexpr i32 Above = 100;
    const GameState& game = Game();
    if (!mayDraw(game)) return;
    for (const SanityEntry& entry : ApSanity_CurrentEntries()) {
        const Instance* const object = entry.object;
        // Skips entries whose object is gone, has no size or is hidden, so that no number floats
        // where nothing can be seen.
        if (!entry.unchecked || !object || !object->scale[0] || !(object->flags & 1) || (object->flags & InstanceFlag::Hidden)) continue;
        const LVec3& t = object->matrix.t;
        World_DrawLabel(game.viewRecords[0], {i16(t.x), i16(t.y + Above), i16(t.z)}, entry.number);
    }
}
