// Describes what a check still requires.
#include "ap/contract/ap_logic.h"
#include "ap/contract/item_groups.h"
#include "ap/contract/seed.h"
#include "ap/runtime/ap_feed.h"
#include "ap/runtime/entry_state.h"
#include "ap/runtime/item_names.h"
#include "ap/runtime/letters.h"
#include "ap/runtime/requirement_text.h"
#include "ap/session/ap_session.h"
#include "core/ids/character.h"
#include "core/ids/item.h"

#include <algorithm>
#include <span>

using namespace ids;

namespace {
// Doubles as a marker: `describeWays` compares texts with it to pass over a way that can't be put
// into words, so a function that gives up must return exactly this text.
constexpr const char* NoRoute = "NO ROUTE IN LOGIC";

std::string number(i64 n) { return std::to_string(n); }
std::string plural(i64 n, const char* ending = "S") { return n == 1 ? "" : ending; }
std::string racerName(i32 slot) { return std::string(RacerNames[std::size_t(toCharacter(RosterSlot(slot)))]); }

// Tries the sources of a name in turn: the roster, the game's own item names, the names received
// from the session, and last the bare number, so the result is never empty.
std::string itemName(i64 item) {
    const i64 racer = item - Items::racer(RosterSlot(0));
    if (racer >= 0 && racer < CharacterCount) return racerName(i32(racer));
    if (std::string name = ApItem_FormatName(item); !name.empty()) return name;
    const auto names = ApSession_GetReceivedItemNames(item, ApSession_GetSlotNumber());
    return names ? ApFeed_Filter(names->item) : "ITEM " + number(item);
}

// One item outside the range makes the whole result 0, and the caller then picks another wording.
// Several items of one kind share a bit.
u32 familiesOf(std::span<const i32> items) {  // a bit for each kind of item, from bit 0 Trophy to bit 14 Key; 0: the list has other items
    u32 families = 0;
    for (const i32 item : items) {
        const i64 family = item - Items::id(0);
        if (family < 0 || family >= PlanGoal::Families) return 0;
        families |= 1u << family;
    }
    return families;
}

// The first two ranges exclude their end. The letters of custom tracks have no upper bound here,
// so every item from the first of them on counts as a letter.
bool isLetter(i64 item) {
    const i64 offset = item - Items::id(0);
    return (offset >= Items::Letter0 && offset < Items::Reserved187) || (offset >= Items::VenueLetter0 && offset < Items::Reserve) ||
           item >= Items::customLetter(1, 0);
}

// `term.a` selects the group, `term.b` is the number needed, and `term.c` selects a single colour
// within the group. The range test must come before the table is read.
std::string describeRequirement(const LogicSource& source, const LogicTerm& term) {
    static constexpr ItemGroup Groups[] = {{0, 0}, Trophies, Keys, Tokens, Relics, Gems, Tokens, Relics, Gems};
    if (term.a < RequirementKind::Trophies || term.a > RequirementKind::AllGems) return NoRoute;
    const ItemGroup group = Groups[term.a];
    const bool isOne = term.a >= RequirementKind::TokenColour && term.a <= RequirementKind::GemColour;
    // A single colour gives one bit, with a negative `term.c` taken as 0. A whole group gives all
    // bits from `first` up to but not including `end`: for 2 and 5 that is 32 - 4 = 28, so bits 2,
    // 3 and 4.
    const u32 families = isOne ? 1u << (group.first + std::max(term.c, 0)) : (1u << group.end) - (1u << group.first);
    return number(ApLogic_CountByKind(source, term.a, term.c)) + " OF " + Requirement_NameSet(families, term.b, false);
}

std::string describeItems(const LogicSource& source, const LogicTerm& term, bool distinct) {
    const std::span items(source.logic.itemIds.data() + term.b, std::size_t(term.c));
    i32 held = 0;
    // With 3 copies of one item and 1 of another, the sum is 4, but only 2 are distinct.
    for (const i32 item : items) held += distinct ? ApLogic_CountItem(source, item) > 0 : ApLogic_CountItem(source, item);
    if (items.size() == 1 && items[0] == Items::weapon(Weapon::Mask)) return "NEEDS MASK";
    // The order of the cases matters: the mask has its own text, and the wording for a single item
    // comes last because a lone trophy or letter must still show its count.
    if (const u32 families = familiesOf(items)) return number(held) + " OF " + Requirement_NameSet(families, term.a, distinct);
    if (std::ranges::all_of(items, isLetter)) return number(held) + " OF " + number(term.a) + " VEK LETTER ITEM" + plural(term.a);
    if (items.size() == 1) return "UNLOCK " + itemName(items[0]);
    return number(held) + " OF " + number(term.a) + " Items" + (distinct ? ", DIFFERENT COLOURS" : "");
}

std::string boosts(i32 count) { return number(count) + " BOOST" + plural(count); }

std::string describeRacer(const LogicSource& source, i32 count, i32 racer) {
    if (racer < 0) return source.boosts == LogicSource::Boosts::PerRacer ? "NEEDS A DRIVEABLE RACER WITH " + boosts(count) : "NEEDS " + boosts(count);
    // Asking with 0 boosts tests the racer alone, so a locked racer is named before any lack of
    // boosts.
    if (!ApLogic_CharacterRequirement(source, 0, racer)) return "UNLOCK " + racerName(racer);
    return racerName(racer) + " NEEDS " + boosts(count);
}

std::string describeStats(const LogicSource& source, const LogicTerm& term) {
    static constexpr const char* Names[] = {"STAT",    "TOP SPEED",         "ACCELERATION",      "SPEED AND ACCEL",
                                            "TURNING", "SPEED AND TURNING", "ACCEL AND TURNING", "STAT"};
    // The racer and the boosts come first; the stats are only looked at once these are met.
    if (!ApLogic_CharacterRequirement(source, term.a, term.b)) return describeRacer(source, term.a, term.b);
    const bool isShared = term.c == i32(LogicSource::Boosts::Shared), isNamed = !isShared && term.b >= 0;
    u32 missing = 0;
    for (i32 stat = 0; stat < 3 && (isShared || isNamed); ++stat) {
        const i64 item = isShared ? Items::id(Items::SharedCapability0 + 1 + stat) : Items::capability(RosterSlot(term.b), CapabilityChain(1 + stat));
        // Bit 0 is top speed, bit 1 acceleration and bit 2 turning, and the sum is the index in
        // `Names`: lacking speed and turning gives 1 + 4 = 5. With 0 or 7 the text just says STAT,
        // as it does when no racer is named and the boosts aren't shared.
        if (ApLogic_CountItem(source, item) <= 0) missing |= 1u << stat;
    }
    return (isNamed ? racerName(term.b) + " NEEDS " : "NEEDS ") + Names[missing] + " UPGRADE";
}

std::string describe(const LogicSource& source, i32 index);

// If there are several ways to meet a requirement, the text names only the first that can be described.
std::string describeWays(const LogicSource& source, const LogicTerm& term) {
    for (i32 i = 0; i < term.b; ++i) {
        const i32 missing = ApLogic_FindBlockingNode(source, source.logic.children[std::size_t(term.a + i)]);
        // A negative result means that nothing blocks this way. Skipping nested choices also keeps
        // `describe` from coming back here, so the recursion ends after one step.
        if (missing < 0 || source.logic.terms[std::size_t(missing)].kind == LogicTerm::Any) continue;
        if (const std::string text = describe(source, missing); text != NoRoute) return term.b > 1 ? "ONE ROUTE: " + text : text;
    }
    return NoRoute;
}

std::string describe(const LogicSource& source, i32 index) {
    const LogicTerm& term = source.logic.terms[std::size_t(index)];
    switch (term.kind) {
    case LogicTerm::Any: return describeWays(source, term);
    case LogicTerm::Requirement: return describeRequirement(source, term);
    case LogicTerm::TokensButPurple: return "NEEDS " + number(term.a) + " VEK TOKENS, EXCLUDING PURPLE";
    case LogicTerm::ItemSum: return describeItems(source, term, false);
    case LogicTerm::ItemsDistinct: return describeItems(source, term, true);
    case LogicTerm::Capability: return describeRacer(source, term.a, term.b);
    case LogicTerm::CapabilityStats: return describeStats(source, term);
    case LogicTerm::Bosses: return "NEEDS " + number(term.a) + " BOSS WIN" + plural(term.a);
    case LogicTerm::Families: return "NEEDS " + number(term.a) + " USEFUL WEAPON TYPES";
    default: return NoRoute;
    }
}
}  // namespace

std::string ApLogic_DescribeMissing(i64 location) {
    if (ApLogic_LocationStatus(location) != LogicStatus::OutOfLogic) return {};
    const WinLogic& logic = ContentPlan_Logic();
    // The binary search relies on `checks` being sorted by location.
    const LogicCheck& check = *std::ranges::lower_bound(logic.checks, location, {}, &LogicCheck::location);
    const LogicSource source = ApLogic_Source();
    // The region's rule comes first, then the missing letters, then the check's own rule: the
    // player is told what keeps him from getting there before what he needs once there.
    i32 missing = ApLogic_FindBlockingNode(source, logic.regionRules[std::size_t(check.region)]);
    if (missing < 0)
        if (const std::string letters = ApLetter_StillToCome(location); !letters.empty()) return letters;
    if (missing < 0) missing = ApLogic_FindBlockingNode(source, check.rule);
    return missing < 0 ? NoRoute : describe(source, missing);
}
