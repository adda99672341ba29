/*
 * Describes every kind of trap as constant data: where it may start, how long it warns and lasts,
 * which traps it can't run beside and which effect functions it calls. The table is indexed
 * directly by the trap's number, so its rows must stand in the order of ids::Trap. The id of a
 * received item is turned into this number by a search, and the other code then works with the
 * number. Nothing here changes at run time; what a running trap remembers is kept in its TrapRun.
 */
#include "ap/runtime/trap_table.h"

#include "ap/runtime/trap_effects.h"

namespace {
namespace Feature = ids::TrapFeature;

// Sets of TrapContext bits. Armed: karts can hold weapons; Tracks: no arenas.
constexpr u32 Everywhere = 0x7F, Races = 0x7E, Armed = 0x76, Tracks = 0x1E, WithRivals = 0x16;
// In milliseconds; traps.cpp converts them to ticks, so StuckTime becomes 7000 * 960 / 1000 =
// 6720.
constexpr i32 Second = 1000, StuckTime = 7000;
// With Adds, a second trap of the same kind waits, warns and runs by itself instead of renewing
// the first.
constexpr bool Refreshes = true, Adds = false;
enum Group { Alone, Picture, Boost, Jumps };
using enum TrapTime;

// A row with a warning time of 0, such as Forced USF, starts in the same frame in which it stops
// waiting.
constexpr TrapRow Rows[] = {
    {"Icy Road", "icy", Everywhere, Chosen, 0, Second, Adds, Alone, 0, {}},
    {"Low Gravity", "lowgrav", Everywhere, Chosen, 0, Second, Adds, Alone, 0, {}},
    {"Forced USF", "usf", Races, Chosen, 0, 0, Adds, Boost, Feature::View, {.frame = Trap_KeepUsf}},
    {"Forced Boost", "boost", Races, Chosen, 0, Second, Refreshes, Boost, 0, {.frame = Trap_KeepBoost}},
    {"First Person", "fp", Everywhere, Chosen, 0, Second, Adds, Alone, Feature::View, {}},
    {"Quenna Wipeout", "quenna", Races, UntilDone, 0, Second, Adds, Alone, Feature::Fruit, {.frame = Trap_TakeFruit}},
    {"Flatten", "flatten", Races, UntilDone, 0, Second, Adds, Alone, 0, {.frame = Trap_Flatten}},
    {"Item Reroll", "reroll", Armed, UntilDone, 0, Second, Adds, Alone, Feature::HeldWeapon, {.frame = Trap_Reroll}},
    {"Forced Use", "use", Armed, UntilDone, 0, Second, Adds, Alone, Feature::HeldWeapon, {.frame = Trap_AwaitUse}},
    {"Empty Crates", "empty", Races, Chosen, 0, Second, Adds, Alone, Feature::Crates, {}},
    {"Weakened Kart", "weakened", Everywhere, Chosen, 0, Second, Refreshes, Alone, 0, {}},
    {"Boost Blocker", "blocker", Races, Chosen, 0, Second, Refreshes, Boost, 0, {}},
    {"Wireframe", "wireframe", Races, Chosen, 0, Second, Adds, Alone, 0, {}},
    {"Nitro Drop", "nitro", Races, UntilDone, 0, Second, Adds, Alone, 0, {.frame = Trap_BlowUp}},
    {"Reverse Steering", "reverse", Everywhere, Chosen, 0, Second, Refreshes, Alone, 0, {}},
    {"Red Potion", "potion", Races, UntilDone, 0, Second, Adds, Alone, 0, {.frame = Trap_Poison}},
    {"Upside Down", "upside", Races, Chosen, 0, Second, Refreshes, Picture, 0, {}},
    {"Mirror Mode", "mirror", Races, Chosen, 0, Second, Refreshes, Picture, 0, {}},
    {"Warpball Ambush", "warpball", WithRivals, UntilDone, 0, 0, Adds, Alone, Feature::WarpBall, {.frame = Trap_LaunchWarpBall}},
    {"Demo Camera", "democam", Tracks, Chosen, 0, Second, Refreshes, Picture, Feature::DemoCamera, {}},
    {"Clocked Out", "clocked_out", Races, UntilDone, 0, Second, Adds, Alone, 0, {.frame = Trap_ClockOut}},
    {"Reverse Camera", "reverse_camera", Tracks, Chosen, 0, Second, Refreshes, Picture, 0, {}},
    {"Always Jumping", "always_jumping", Races, Chosen, 0, Second, Refreshes, Jumps, 0, {.frame = Trap_Jump}},
    {"No Drifting", "no_drifting", Races, Chosen, 0, Second, Refreshes, Jumps, 0, {}},
    {"Rival Surge", "rival_surge", WithRivals, Chosen, 0, Second, Refreshes, Alone, 0, {}},
    {"Mud Season", "mud_season", Races, Chosen, 0, Second, Adds, Alone, 0, {}},
    {"Limp Mode", "limp_mode", Races, Chosen, 0, Second, Refreshes, Alone, 0, {}},
    {"Stuck Steering", "stuck_steering", Races, Own, StuckTime, Second, Refreshes, Alone, 0, {.begin = Trap_ChooseSide}},
    {"Quenna Leak", "quenna_leak", Races, UntilDone, 0, Second, Adds, Alone, Feature::FruitLeak, {.frame = Trap_LeakFruit}},
};
// Catches a missing or extra row, but not two rows in the wrong order.
static_assert(std::size(Rows) == ids::Trap::Count);
}  // namespace

// There is no range check: `trap` must be from 0 to Trap::Count - 1.
const TrapRow& Trap_Row(i32 trap) { return Rows[trap]; }

i32 Trap_OfItem(i64 item) {
    for (i32 trap = 0; trap < ids::Trap::Count; ++trap)
        if (ids::Trap::item(trap) == item) return trap;
    return -1;
}
