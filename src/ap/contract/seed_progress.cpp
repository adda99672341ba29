/*
 * Turns ids, bits and counts into small answers: the kind of an item, the location of a check, a
 * replacement weapon, or the lines that show progress towards the goal. The functions keep no
 * state of their own; those that depend on the seed ask for it through the ContentPlan functions
 * on each call. The table of crate weapons serves both the weapon picker and the tracker rows, so
 * its order ties them together.
 */
#include "ap/contract/seed_progress.h"

#include "ap/contract/content_plan.h"
#include "ap/contract/seed.h"
#include "ap/contract/slot_options.h"
#include "core/ids/item.h"
#include "core/ids/location.h"

#include <algorithm>
#include <bit>
#include <numeric>

using namespace ids;

namespace {

// Index i belongs to `allowed[i]` and to itemsanity flag i + 1. Tnt, for example, has index 3 and
// flag 4. A changed order would pair weapons with the wrong items and checks.
constexpr std::array WeaponsOfCrates{Weapon::Turbo, Weapon::Bomb,  Weapon::Missile,  Weapon::Tnt,   Weapon::Potion,  Weapon::Shield,
                                     Weapon::Mask,  Weapon::Clock, Weapon::WarpBall, Weapon::Bomb3, Weapon::Missile3};  // in the order of the weapon items

struct KindRange {
    i64 first, last;
    ItemIdKind kind;
};
constexpr i64 at(int offset) { return Items::id(offset); }
// Both ends of a range belong to it, and every id between them gets the same kind. The first row
// that fits wins; ids that fit no row go to `kindOfBlockItem`.
constexpr KindRange Kinds[] = {
    {at(Items::Trophy), at(Items::Trophy), ItemIdKind::Trophy},
    {at(Items::SapphireRelic), at(Items::SapphireRelic), ItemIdKind::SapphireRelic},
    {at(Items::GoldRelic), at(Items::GoldRelic), ItemIdKind::GoldRelic},
    {at(Items::PlatinumRelic), at(Items::PlatinumRelic), ItemIdKind::PlatinumRelic},
    {at(Items::RedToken), at(Items::PurpleToken), ItemIdKind::Token},
    {at(Items::RedGem), at(Items::PurpleGem), ItemIdKind::Gem},
    {at(Items::Key), at(Items::Key), ItemIdKind::Key},
    {at(Items::FurtherItem), at(Items::FurtherItem), ItemIdKind::Quenna},
    {at(Items::Quenna3), at(Items::Quenna10), ItemIdKind::Quenna},
    {at(Items::SharedCapability0), at(Items::Weapon0 + 10), ItemIdKind::Ability},
    {at(Items::StartQuenna), at(Items::Racer0 + 15), ItemIdKind::Ability},
    {at(Items::Letter0), at(Items::Reserved187), ItemIdKind::Ability},
    {at(Items::VenueLetter0), at(Items::VortexLetter0 + 2), ItemIdKind::Ability},
    {Items::customLetter(1, 0), Items::customLetter(Loc::CustomSlots, 2), ItemIdKind::Ability},
};

// Named blocks have two runs of ids: 5 letters for each block, of which the first 3 are abilities,
// and 36 symbols for each block. The remainder gives the place within a block. Symbol id 40 after
// the start, for example, has place 4, which is E and therefore Other.
ItemIdKind kindOfBlockItem(i64 item) {
    constexpr i64 Symbols = 36, LettersOfBlock = 5;
    const i64 letter = item - Items::namedLetter(0, 0), symbol = item - Items::namedSymbol(0, 0);
    if (letter >= 0 && letter < LettersOfBlock * Loc::NamedBlocks) return letter % LettersOfBlock < 3 ? ItemIdKind::Ability : ItemIdKind::Other;
    if (symbol < 0 || symbol >= Symbols * Loc::NamedBlocks) return ItemIdKind::Other;
    const i64 place = symbol % Symbols;  // A-Z, then 0-9; the places of V, E and K are unused, since these letters have item ids of their own
    return place == 'V' - 'A' || place == 'E' - 'A' || place == 'K' - 'A' ? ItemIdKind::Other : ItemIdKind::Ability;
}

// Needs a loaded seed, but not a bound one. Null also means that no pad of the plan leads to the
// Vortex.
const PlanPad* vortexPad() {
    if (!ContentPlan_IsSeedLoaded()) return nullptr;
    const auto& pads = ContentPlan_Get().pads;
    const auto found = std::ranges::find(pads, true, &PlanPad::vortex);
    return found == pads.end() ? nullptr : &*found;
}

}  // namespace

ItemIdKind ApItem_IdKind(i64 item) {
    const auto range = std::ranges::find_if(Kinds, [item](const KindRange& row) { return item >= row.first && item <= row.last; });
    return range == std::end(Kinds) ? kindOfBlockItem(item) : range->kind;
}

i32 ItemSanity_PickWeapon(i32 n, u32 mask, const std::array<bool, 11>& allowed) {
    std::array<i32, WeaponsOfCrates.size()> eligible;
    u32 count = 0;
    // `allowed` goes by place in the table, while the bits of `mask` go by weapon number, so the
    // two must not be indexed alike.
    for (std::size_t i = 0; i < WeaponsOfCrates.size(); ++i)
        if (allowed[i] && !(mask >> WeaponsOfCrates[i] & 1)) eligible[count++] = WeaponsOfCrates[i];
    // The cast keeps a negative `n` from giving a negative index, and the test of `count` prevents
    // a division by zero. With 3 weapons left, n = 4 picks index 1.
    return count ? eligible[static_cast<u32>(n) % count] : i32(Weapon::None);
}

i64 ApVortex_LocationId(i32 kind) {
    const PlanPad* pad = vortexPad();
    if (!pad || kind < 0 || kind > 13) return Loc::None;
    // The index in this array is the kind, so each copy must start right after the group before
    // it: the relics fill 1 to 3, the letters 5 to 7 and the podium 9 to 13. More entries in one
    // of these lists would spill out of its group.
    std::array<i64, 14> locations{pad->winLocation};
    std::ranges::copy(pad->relicTiers, locations.begin() + 1);
    locations[4] = pad->vekLocation;
    std::ranges::copy(pad->letterLocations, locations.begin() + 5);
    locations[8] = pad->quennaLocation;
    std::ranges::copy(pad->podiumLocations, locations.begin() + 9);
    const i64 location = locations[static_cast<std::size_t>(kind)];
    // An id of 0 or less marks a check that the pad doesn't have.
    return location > 0 ? location : Loc::None;
}

// Only bits 0 to 3 count. 0x13 has three bits set, but bit 4 is dropped, so the result is 2.
i32 ApBoss_CountWins(u32 bossWonBits) { return std::popcount(bossWonBits & 0xF); }

i32 ApCharacter_OrderSlotValue(i32 character, i32 chain) {
    enum Mode { Off, Shared, PerCharacter };
    if (!ContentPlan_IsSeedLoaded() || character < 0 || character >= CharacterCount) return -1;
    const PlanCapability& capability = ContentPlan_Get().capability;
    const i32 mode = chain == i32(CapabilityChain::Boost) ? capability.boostMode : capability.statsMode;
    // Each racer has a group of four numbers, and the group 0 to 3 is left to the shared chains.
    // Chain 2 for roster slot 3 gives 2 + 4 * 4 = 18.
    if (mode == PerCharacter) return chain + 4 * (num(toSlot(CharacterId(character))) + 1);
    return mode == Shared ? chain : -1;
}

std::string ContentPlan_GetEntryDescriptor(i32 package, bool countsQuenna) {
    const std::vector<std::string>& texts = ContentPlan_Get().packageTexts;
    if (package < 0 || static_cast<std::size_t>(package) >= texts.size()) return {};
    // This is a parsed copy, so setting `quenna` doesn't change the text that the plan keeps.
    Json record = Json::parse(texts[static_cast<std::size_t>(package)]);
    record["capabilities"]["quenna"] = countsQuenna;
    return record.dump();
}

std::vector<ItemAndHitRow> ApTracker_ItemAndHitRows(const std::function<PlaceState(i64)>& stateOf) {
    std::vector<ItemAndHitRow> rows;
    const PlanGlobalChecks& checks = ContentPlan_Get().globalChecks;
    // Flags count from 1 and the table from 0. The option is part of the loop's condition, so a
    // seed without these checks gets no weapon rows.
    for (int flag = 1; checks.itemsanity && flag <= 11; ++flag)
        rows.push_back(
            {ItemAndHitRow::Kind::Weapon, WeaponsOfCrates[std::size_t(flag - 1)], stateOf(Loc::itemsanity(flag, false)), stateOf(Loc::itemsanity(flag, true))});
    for (int character = 0; checks.hitCharacter && character < CharacterCount; ++character)
        rows.push_back({ItemAndHitRow::Kind::Character, character, stateOf(Loc::hitCharacter(CharacterId(character))), PlaceState::NotHere});
    return rows;
}

std::vector<std::string> ApGoal_FormatProgressLines(const GoalProgress& progress) {
    enum Zyrox { None, Challenge, Final };
    std::vector<std::string> lines;
    const auto add = [&](const char* name, i64 held, i64 wanted) {
        // The held number is capped for display: 6 wins of 4 wanted show as "4/4".
        lines.push_back(std::string(name) + " " + std::to_string(std::min(held, wanted)) + "/" + std::to_string(wanted));
    };
    const SlotOptions& options = ContentPlan_Options();
    // `ContentPlan_CountGoalKindsMet` gives 0 while no plan is bound, so until then the sum of all
    // held Gems is used, in which two Gems of one colour count twice.
    const i32 gems = ContentPlan_IsBound() ? ContentPlan_CountGoalKindsMet(progress.gems) : std::reduce(progress.gems.begin(), progress.gems.end());
    if (options.goalZyrox == Challenge) add("Zyrox Challenge", progress.zyroxWon, 1);
    if (options.goalZyrox == Final) add("Zyrox Final", progress.finalWon, 1);
    if (options.goalBosses > 0) add("Boss wins", ApBoss_CountWins(progress.bossWonBits), options.goalBosses);
    if (options.goalGems > 0) add("Gem colours", gems, options.goalGems);
    if (const i32 quenna = ContentPlan_Get().goal.quennaCount; quenna > 0) add("Quenna", progress.quennaBanked, quenna);
    return lines;
}
