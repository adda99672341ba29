// Turns received items into the game's rewards, such as trophies and keys.
#include "ap/contract/seed.h"
#include "ap/runtime/features.h"
#include "ap/runtime/received_items.h"
#include "core/ids/game_mode.h"
#include "core/ids/item.h"
#include "core/ids/level.h"
#include "core/ids/location.h"
#include "core/ids/progress.h"
#include "core/log.h"
#include "game/asks/checks.h"
#include "game/engine/cards/progress.h"
#include "game/engine/cards/token_colours.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include <algorithm>
#include <bitset>

using namespace ids;

namespace {
using Bits = std::bitset<RewardBit::Count>;

struct Group {  // rewards of one kind; two received trophies set the last two bits
    i32 item;   // offset from Items::Base
    i32 first, count;
};
// Tokens and gems are not listed here because their bits depend on colours, not just on a number
// of copies.
constexpr Group Groups[] = {{Items::Trophy, RewardBit::Trophy0, 16},
                            {Items::SapphireRelic, RewardBit::Sapphire0, 18},
                            {Items::GoldRelic, RewardBit::Gold0, 18},
                            {Items::PlatinumRelic, RewardBit::Platinum0, 18},
                            {Items::Key, RewardBit::HubBoss0, 4}};

i32 s_calls;
// The bits after the previous pass. `tellUnmapped` compares against them, so a bit is logged when
// it appears and not again on every pass.
Bits s_last;
bool s_hasLast;
Bits s_own;  // rewards without a received item, which the saved adventure gets back

Bits read(const AdventureProfile& profile) {
    Bits bits;
    for (int bit = 0; bit < RewardBit::Count; ++bit) bits[std::size_t(bit)] = profile.rewardBits[bit / 32] >> (bit % 32) & 1;
    return bits;
}

void write(AdventureProfile& profile, const Bits& bits) {
    for (int bit = 0; bit < RewardBit::Count; ++bit) {
        const u32 mask = 1u << (bit % 32);
        // Changes one bit at a time, so any bits of the last word from RewardBit::Count on keep
        // their values.
        profile.rewardBits[bit / 32] = (profile.rewardBits[bit / 32] & ~mask) | (bits[std::size_t(bit)] ? mask : 0);
    }
}

// Fills the group from its last bit downwards and clears the rest. Three received keys set
// HubBoss0 + 3, + 2 and + 1 and clear HubBoss0; copies beyond `count` are ignored.
void placeCounted(const Group& group, Bits& bits) {
    const i32 held = std::min(ApItems_Count(Items::id(group.item)), group.count);
    for (i32 i = 0; i < group.count; ++i) bits[std::size_t(group.first + group.count - 1 - i)] = i < held;
}

// For each received token, sets a token reward of the same colour, as long as one is left.
void placeTokens(Bits& bits) {
    constexpr i32 Tracks = 16, Arenas = 4, Purple = 4;
    const auto held = ApItems_Tokens();
    auto left = held;
    // The counter also drops when nothing is left; a negative value still means none. With two red
    // tokens, the first two red tracks in level order get theirs and later red ones are cleared.
    for (i32 level = 0; level < Tracks; ++level) bits[std::size_t(RewardBit::Token0 + level)] = left[std::size_t(TokenColour[level])]-- > 0;
    for (i32 i = 0; i < Arenas; ++i) bits[std::size_t(RewardBit::Crystal0 + i)] = i < held[Purple];
}

void placeGems(Bits& bits) {
    const auto held = ApItems_Gems();
    for (i32 colour = 0; colour < ItemColours; ++colour) bits[std::size_t(RewardBit::GemCup0 + colour)] = held[std::size_t(colour)] > 0;
}

void tellCleared(const Bits& before, const Bits& after, i32 level) {
    for (int bit = 0; bit < RewardBit::Count; ++bit)
        if (before[std::size_t(bit)] && !after[std::size_t(bit)])
            ApLog_Print("[AP ITEM] cleared unbacked reward bit %d (local grant not backed by a received item) | lvl=%d\n", bit, level);
}

void tellUnmapped(const Bits& now) {
    for (int bit = 0; bit < RewardBit::Count; ++bit)
        if (s_hasLast && now[std::size_t(bit)] && !s_last[std::size_t(bit)] && Loc::ofRewardBit(bit) == Loc::None)
            ApLog_Print("[AP DBG] unmapped bit set: rewards[%d] bit %d (globalBit %d, mask 0x%08x)\n", bit / 32, bit % 32, bit, 1u << (bit % 32));
    s_last = now;
    s_hasLast = true;
}

void latchGreeting(Bits& bits) {
    const std::size_t greeting = RewardBit::Hint0 + Hint::Greeting;
    if (bits[greeting]) return;
    bits[greeting] = true;
    ApLog_WriteLine("[AP HINT] pre-latched new-area greeting hint (issue #17)\n");
}

void mirror(GameState& game) {
    const i32 second = frames(30);
    if (!(game.gameMode & GameMode::Adventure)) {
        // The first pass after a return to the adventure then records the bits without logging
        // them as new.
        s_hasLast = false;
        return;
    }
    // `s_calls` advances only in the adventure while nothing is loading. An incomplete count must
    // stop here, because it would clear rewards whose items have yet to be counted.
    if (Globals().loadStep != LoadStep::None || ++s_calls % second || !ContentPlan_IsBound() || !ApItems_AreComplete()) return;
    AdventureProfile& profile = Progress_Adventure();
    const Bits before = read(profile);
    // Starting from the current bits keeps the rewards that no `place` function handles.
    Bits bits = before;
    for (const Group& group : Groups) placeCounted(group, bits);
    placeTokens(bits);
    placeGems(bits);
    // Must come before `write`, which removes these bits from the profile. They add up over the
    // passes until `ApCheck_ForgetOwnRewards`.
    s_own |= before & ~bits;
    tellCleared(before, bits, game.levelId);
    if ((bits & ~before).any()) ApLog_WriteLine("[AP ITEM] applied received items to AdvProgress\n");
    // Comes after the log of applied items, so that the greeting does not count as one, and before
    // the comparison, so that it gets stored.
    latchGreeting(bits);
    if (bits != before) {
        write(profile, bits);
        Game().completion = Progress_ComputeTotals(profile);
    }
    tellUnmapped(bits);
}

}  // namespace

extern const ApFeature ApReceivedRewards{.frame = mirror};

// Adds the kept bits to those in the profile, so rewards from received items stay set as well.
void ApCheck_GiveBackRewards(AdventureProfile& profile) { write(profile, read(profile) | s_own); }
void ApCheck_ForgetOwnRewards() { s_own.reset(); }
