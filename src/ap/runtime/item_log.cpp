/*
 * Writes a log line about a received item, with its name, its id and the state of the game at that
 * moment. ItemLog_Write turns the item number into an offset from Items::Base; the lowest offsets
 * name progress items directly and are logged with the number held. Other items go through
 * describe, which asks the trap table first and then looks for the offset in the ranges of Sorts,
 * where a small function may add details. An item that fits nowhere is still logged, as filler or
 * unmapped.
 */
#include "ap/runtime/item_log.h"

#include "ap/runtime/trap_table.h"
#include "core/ids/character.h"
#include "core/ids/item.h"
#include "core/ids/level.h"
#include "core/log.h"
#include "game/engine/game_globals.h"
#include <algorithm>
#include <string>

using namespace ids;

namespace {
// The index is the offset from Items::Base, so the order is fixed by the item numbers and the list
// must have no gaps.
constexpr const char* Progress[] = {"Trophy",          "Sapphire Relic", "Gold Relic",       "Platinum Relic",   "Red VEK Token",
                                    "Green VEK Token", "Blue VEK Token", "Yellow VEK Token", "Purple VEK Token", "Red Gem",
                                    "Green Gem",       "Blue Gem",       "Yellow Gem",       "Purple Gem",       "Key"};
constexpr const char* Chains[] = {"boost", "top speed", "acceleration", "turning"};
constexpr const char* Surfaces[] = {"grass", "sand", "mud", "snow", "ice"};
constexpr const char* Weapons[] = {"turbo", "bomb", "missile", "TNT", "potion", "shield", "mask", "clock", "warp ball", "three bombs", "three missiles"};
// Indexed by the result of Trap_OfItem. If Trap::Count grows without a new name here, the code
// still compiles but the last entry is null, and describe would append that to a string.
constexpr const char* Traps[Trap::Count] = {"Icy Road",        "Low Gravity", "Forced USF",       "Forced Boost",   "First Person",   "Quenna Wipeout",
                                            "Flatten",         "Item Reroll", "Forced Use",       "Empty Crates",   "Weakened Kart",  "Boost Blocker",
                                            "Wireframe",       "Nitro Drop",  "Reverse Steering", "Red Potion",     "Upside Down",    "Mirror Mode",
                                            "Warpball Ambush", "Demo Camera", "Clocked Out",      "Reverse Camera", "Always Jumping", "No Drifting",
                                            "Rival Surge",     "Mud Season",  "Limp Mode",        "Stuck Steering", "Quenna Leak"};

std::string racer(i32 slot) { return std::string(info(toCharacter(RosterSlot(slot))).name) + ", roster slot " + std::to_string(slot); }
// Letters come in threes for each track: n = 7 is letter 2 of track 2, since 7 % 3 + 1 = 2 and 7 /
// 3 = 2.
std::string letter(i32 n, const std::string& track) { return "letter " + std::to_string(n % 3 + 1) + " of 3, track " + track; }
std::string titleOf(i32 apTrack) { return std::string(LevelTable[std::size_t(LevelOfApTrack[std::size_t(apTrack)])].title); }

struct Sort {
    i32 first, count;  // first: offset from Items::Base
    const char* name;
    std::string (*detail)(i32 n);  // text about the n-th item of the range; null: none
};
// Each count must fit the list that its function indexes, as n runs up to count - 1. The 64 racer
// capabilities are four for each of 16 roster slots: n = 37 is top speed for slot 9. Venue letters
// start at track 16, so n = 4 is letter 2 of track 17.
constexpr Sort Sorts[] = {
    {Items::Surface0, 5, "surface item", [](i32 n) { return std::string("surface: ") + Surfaces[n]; }},
    {Items::SharedCapability0, 4, "capability item", [](i32 n) { return std::string("capability: ") + Chains[n] + ", shared"; }},
    {Items::RacerCapability0, 64, "capability item",
     [](i32 n) { return std::string("capability: ") + Chains[n % 4] + ", roster slot " + std::to_string(n / 4); }},
    {Items::Weapon0, 11, "itemsanity weapon item", [](i32 n) { return std::string("weapon: ") + Weapons[n]; }},
    {Items::Racer0, 16, "character unlock item", [](i32 n) { return "character: " + racer(n); }},
    {Items::Letter0, 48, "letter item", [](i32 n) { return letter(n, titleOf(n / 3)); }},
    {Items::VenueLetter0, 6, "letter item", [](i32 n) { return letter(n, titleOf(16 + n / 3)); }},
    {Items::VortexLetter0, 3, "letter item", [](i32 n) { return letter(n, "Malgrim Vortex"); }},
    {Items::KestraHelper, 1, "Kestra Helper item", nullptr},
    {Items::TurboGrant, 1, "Turbo Grant item", nullptr},
};

std::string describe(i64 item) {
    const std::string id = " (id " + std::to_string(item) + ')';
    const i64 offset = item - Items::Base;
    if (const i32 trap = Trap_OfItem(item); trap >= 0) return "trap item" + id + " (trap: " + Traps[trap] + ')';
    const auto* const sort = std::ranges::find_if(Sorts, [offset](const Sort& row) { return offset >= row.first && offset < row.first + row.count; });
    if (sort == std::end(Sorts)) return "item id " + std::to_string(item) + " (filler/unmapped)";
    return sort->name + id + (sort->detail ? " (" + sort->detail(i32(offset) - sort->first) + ')' : "");
}
}  // namespace

// There is no range check: the offset must be from 0 to 14.
const char* ApItem_ProgressName(i32 offset) { return Progress[offset]; }

void ItemLog_Write(i64 item, i32 held, const GameState& game) {
    const i64 offset = item - Items::Base;
    const bool isProgress = offset >= 0 && offset < i64(std::size(Progress));
    const std::string text = isProgress ? std::string(Progress[offset]) + " (id " + std::to_string(item) + ") -> have " + std::to_string(held) : describe(item);
    ApLog_Print("[AP ITEM] received %s | t=%u adv=%d load=%d lvl=%d\n", text.c_str(), game.frameCount, (game.gameMode & GameMode::Adventure) != 0,
                Globals().loadStep, game.levelId);
}
