/*
 * Puts a coloured mark on the map for each warp pad, boss door and other door that has an
 * instance. A pad's or door's state is worked out afresh in each call and decides the colour,
 * together with the settings and whether a seed is loaded. The same pass finds the pad or boss
 * door nearest to the first driver, and that distance controls the looping sound at the end.
 */
#include "game/draw/hud/hub_map.h"

#include "core/ids/icon.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "core/settings.h"
#include "game/asks/hub_doors.h"
#include "game/asks/seed_races.h"
#include "game/draw/hud/hud_layout.h"
#include "game/engine/driver.h"
#include "game/engine/fixed_math.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/font.h"
#include "game/engine/sound/sound.h"
#include "game/world/hub/doors.h"
#include "game/world/hub/hub_boss.h"
#include "game/world/hub/hub_races.h"
#include "game/world/hub/warp_pads.h"

#include <algorithm>
#include <climits>

using namespace ids;

namespace {
enum class State { Closed, Open, Done };
constexpr i32 Large = 4096, Small = 2867;  // sizes of the marks for bosses and for all others

// `colour`: 0xRRGGBB. Half of it is used, since 128 is an icon's normal brightness.
IconColours painted(u32 colour) {
    // Red moves from the highest byte to the lowest. Adding 1 first lets 255 become 128 and not
    // 127; 0xF2 (242) becomes 121.
    const auto half = [colour](i32 shift) { return ((colour >> shift & 255) + 1) / 2; };
    const u32 word = half(16) | half(8) << 8 | half(0) << 16;
    return {{word, word, word, word}};
}

IconColours seedColourOf(State state, bool isBoss) {
    constexpr u32 Closed = 0xB85648, Open = 0x70E860, Done = 0x9AA4AE, BossBeaten = 0xF2C248;
    if (state == State::Done) return painted(isBoss ? BossBeaten : Done);
    return painted(state == State::Open ? Open : Closed);
}

IconColours colourOf(State state, bool isBoss) {
    // The flash comes before the choice of palette, so open places blink white with or without a
    // seed.
    if (state == State::Open && g_settings.mapFlash && Hud_Blinks(16)) return Font_Colours(TextColour::White);
    if (ApHub_Access().seedLoaded) return seedColourOf(state, isBoss);
    return Font_Colours(state == State::Open ? TextColour::Gold : state == State::Done ? TextColour::Platinum : TextColour::Red);
}

void mark(const MapPicture& map, const Instance& instance, State state, i32 scale) {
    // The size also tells whether this is a boss: any mark drawn with `Large` gets the boss's
    // colour once it is done.
    Minimap_DrawIcon(map, instance.matrix.t.x, instance.matrix.t.z, Icon::MapMarker, colourOf(state, scale == Large), scale);
}

State stateOfPad(i32 destination) {
    const SeedPad* const pad = SeedPad_Find(destination);
    // This test comes first, so a pad that may not be entered yet is shown as closed even if its
    // races are all won.
    if (HubRace_Need(destination).missing() || (pad && pad->isBeyondLogic)) return State::Closed;
    return HubRace_IsAllWon(destination) ? State::Done : State::Open;
}

i32 distanceTo(const Driver& kart, const Instance& instance) {
    const LVec3& at = instance.matrix.t;
    // The kart's position has 8 fractional bits, the instance's has none: 25600 >> 8 is 100.
    return Math_LengthFixed((kart.position.x >> 8) - at.x, (kart.position.y >> 8) - at.y, (kart.position.z >> 8) - at.z);
}
}  // namespace

void HubMap_DrawMarkers(const MapPicture& map) {
    const GameState& game = Game();
    i32 nearest = INT_MAX;
    const auto listen = [&](const Instance& instance) {
        if (game.drivers[0]) nearest = std::min(nearest, distanceTo(*game.drivers[0], instance));
    };
    for (const Thread* pad = game.threadBuckets[Bucket::WarpPad].first; pad; pad = pad->sibling) {
        if (!pad->instance) continue;
        mark(map, *pad->instance, stateOfPad(WarpPad_Destination(pad->instance->name)), Small);
        listen(*pad->instance);
    }
    for (const Thread* object = game.threadBuckets[Bucket::LevelObject].first; object; object = object->sibling) {
        const Instance* const instance = object->instance;
        if (!instance) continue;
        if (BossDoor_IsName(instance->name)) {
            mark(map, *instance, BossDoor_IsBeaten() ? State::Done : BossDoor_Opens() ? State::Open : State::Closed, Large);
            listen(*instance);
        } else if (instance->model && instance->model->id == Model::Door) {
            // Other doors are either done or closed, never `Open`, so they do not flash. They are
            // also left out of the search for the nearest sound source.
            mark(map, *instance, Door_StandsOpen(*instance) ? State::Done : State::Closed, Small);
        }
    }
    // `nearest` is still INT_MAX if there was no driver or nothing to hear, and then the sound is
    // left alone. The limit also keeps the doubling from overflowing.
    if (nearest < INT_MAX / 2) Sound_UpdateDistanceLoop152(2 * nearest);
}
