// The tracker's pages of the racers, the items and the shops.
#include "ap/contract/content_plan.h"
#include "ap/contract/seed.h"
#include "ap/contract/seed_progress.h"
#include "ap/runtime/characters.h"
#include "ap/runtime/goal.h"
#include "ap/runtime/hub_names.h"
#include "ap/runtime/quenna_shop.h"
#include "ap/runtime/received_items.h"
#include "ap/runtime/requirement_text.h"
#include "ap/session/ap_session.h"
#include "core/ids/character.h"
#include "core/ids/item.h"
#include "core/ids/level.h"
#include "core/ids/location.h"
#include "game/asks/kart_limits.h"
#include "game/engine/game_globals.h"
#include "menu/tracker/sheet.h"
#include "menu/tracker/tracker_pages.h"

#include <algorithm>

using namespace ids;

namespace {
constexpr int Top = Sheet::Body.y, Step = 28;

std::string number(i64 n) { return std::to_string(n); }
SheetCell yesOrNo(bool yes) { return yes ? SheetCell{"YES", Ink::Green} : SheetCell{"NO", Ink::Grey}; }

// A rank that no items of the seed raise is shown as the highest one.

const char* boostRank(i32 character) {
    static constexpr const char* Names[] = {"NONE", "BOOST", "ULTIMATE SPEED", "BLUE FIRE"};
    const i32 rank = ApCap_ChainCeiling(i32(CapabilityChain::Boost), character);
    // The name's index stays in 0 to 3: a negative rank takes the last name, and higher ranks are
    // held at it.
    return Names[rank < 0 ? 3 : std::min(rank, 3)];
}

// `chain` is a value of `CapabilityChain` as a number; the boost chain has its own names in
// `boostRank`.
const char* statRank(i32 chain, i32 character) {
    static constexpr const char* Names[] = {"VERY LOW", "LOW", "MEDIUM", "HIGH", "VERY HIGH"};
    const i32 rank = ApCap_ChainCeiling(chain, character);
    return Names[rank < 0 ? 4 : std::min(rank, 4)];
}

std::string padsOf(i32 character) {
    std::string pads;
    for (const TrackerPlace& place : ApTracker_Places())
        if (place.racerLock == character) pads += (pads.empty() ? "" : ", ") + place.name;
    return pads;
}

SheetCell hitCell(i32 character) {
    static constexpr const char* Names[] = {"-", "DONE", "IN LOGIC", "OUT", "UNKNOWN"};  // index: CheckState
    const CheckState state = ApCheck_State(Loc::hitCharacter(CharacterId(character)));
    return {Names[std::size_t(state)], Ink::of(state)};
}

// A list that grows downwards: each method draws at `y` and moves it on, so the caller can go on
// below. `x` is where names start and `value` where their values do.
struct Column {
    int x, y = Top;
    int value;

    void add(std::string_view name, const std::string& text, u32 colour = Ink::White) {
        // Ends 8 before the values: with `x` at 680 and `value` at 1000, a name gets 312.
        Sheet_Text(name, x, y, value - x - 8);
        Sheet_Text(text, value, y, 330, colour);
        y += Step;
    }
    void title(std::string_view name) {
        y += 6;
        Sheet_Text(name, x, y, 560, Ink::Orange);
        y += Step + 2;
    }
    void note(std::string_view text) {
        Sheet_Text(text, x, y, 560, Ink::Grey, Sheet::SmallSize);
        y += Step;
    }
};

// Each letter names the count at its own index, so `counts` needs at least as many entries as
// there are letters. "SGP" with 2, 0 and 1 gives "S 2  G 0  P 1".
template <class Counts> std::string byLetter(std::string_view letters, const Counts& counts) {
    std::string text;
    for (std::size_t i = 0; i < letters.size(); ++i) text += (i ? "  " : "") + std::string(1, letters[i]) + ' ' + number(counts[i]);
    return text;
}

// Takes the column by value, since nothing is drawn below it; `drawGoal` takes a reference so that
// `Tracker_DrawItemsPage` learns where it ended.
void drawReceived(Column column) {
    const std::array relics{ApItems_CountRelics(0), ApItems_CountRelics(1), ApItems_CountRelics(2)};
    column.title("RECEIVED");
    column.add("KEYS", number(ApItems_CountKeys()));
    column.add("TROPHIES", number(ApItems_CountTrophies()));
    column.add("RELICS", byLetter("SGP", relics));
    column.add("VEK TOKENS", byLetter("RGBYP", ApItems_Tokens()));
    column.add("GEMS", byLetter("RGBYP", ApItems_Gems()));
    // Ranks can differ between racers, so they are read for the first player's present racer.
    const i32 character = Globals().characterIds[0];
    const PlanCapability& ranks = ContentPlan_Get().capability;
    // Mode 0 has no row, and in mode 2 the label says that the rank belongs to this racer.
    if (ranks.boostMode) column.add(ranks.boostMode == 2 ? "BOOST (THIS RACER)" : "BOOST", boostRank(character));
    if (ranks.statsMode) {
        static constexpr const char* Names[] = {"TOP SPEED", "ACCELERATION", "TURNING"};
        // `stat + 1` is the chain's number, so the names must keep the order of chains 1 to 3: TOP
        // SPEED is chain 1.
        for (i32 stat = 0; stat < 3; ++stat) column.add(Names[stat], statRank(stat + 1, character));
        column.note("STATS ARE FOR THE RACER YOU ARE DRIVING");
    }
    column.note("COUNTS ARE RECEIVED ITEMS");
}

// Collects the session's progress and lets `ApGoal_FormatProgressLines` word it. One reading of
// the boss bits serves the three boss fields, so they agree.
void drawGoal(Column& column) {
    const u32 beaten = ApSession_GetBossWonBits();
    const GoalProgress progress = {.bossWonBits = beaten,
                                   .zyroxWon = bool(beaten & ApGoal_ZyroxBeaten),
                                   .finalWon = bool(beaten & ApGoal_FinalBeaten),
                                   .gems = ApItems_Gems(),
                                   .quennaBanked = ApSession_GetQuennaBanked()};
    column.title("GOAL");
    for (const std::string& line : ApGoal_FormatProgressLines(progress)) {
        Sheet_Text(line, column.x, column.y, 560);
        column.y += Step;
    }
}

// Folds the check states into three: in logic, out of logic and unknown become Open.
// `ApTracker_ItemAndHitRows` gets it as a callback for the states of its rows.
PlaceState placeState(i64 location) {
    const CheckState state = ApCheck_State(location);
    return state == CheckState::Absent ? PlaceState::NotHere : state == CheckState::Done ? PlaceState::Checked : PlaceState::Open;
}

// Draws the header at `y` and each weapon a step below the last. `Names` has twelve entries, so
// `row.id` must lie in 0 to 11.
void drawWeapons(int y) {
    static constexpr int Columns[] = {680, 900, 1010, 1130};
    static constexpr const char* Names[] = {"TURBO",         "BOMB", "MISSILE", "TNT/NITRO", "BEAKER",  "TURBO",
                                            "SHIELD BUBBLE", "MASK", "CLOCK",   "WARP BALL", "3 BOMBS", "3 MISSILES"};  // index: Weapon
    const SheetCell header[] = {{"ITEMSANITY", Ink::Orange}, {"OWN", Ink::Grey}, {"PLAIN", Ink::Grey}, {"JUICED", Ink::Grey}};
    Sheet_Row(Columns, y, header);
    for (const ItemAndHitRow& row : ApTracker_ItemAndHitRows(placeState)) {
        // Rows of other kinds are skipped before `y` moves, so they leave no gap.
        if (row.kind != ItemAndHitRow::Kind::Weapon) continue;
        y += Step;
        // A weapon without such a check shows a dash, while one still open shows NO.
        const auto used = [](PlaceState state) { return state == PlaceState::NotHere ? SheetCell{"-", Ink::Grey} : yesOrNo(state == PlaceState::Checked); };
        const SheetCell cells[] = {{Names[row.id]}, yesOrNo(ApItems_Count(Items::weapon(row.id)) > 0), used(row.first), used(row.juiced)};
        Sheet_Row(Columns, y, cells);
    }
}
}  // namespace

// Each row holds one racer. Cells, header and `Columns` go by the same order, so a new column must
// be added to the three alike.
void Tracker_DrawRacersPage() {
    static constexpr int Columns[] = {Sheet::Margin, 250, 430, 680, 840};
    static constexpr std::pair<const char*, u32> Legend[] = {{"GREEN IN LOGIC   RED OUT   BLUE UNKNOWN   TICK DONE   - ABSENT", Ink::White},
                                                             {"RED PAD NAMES NEED THAT RACER", Ink::Red}};
    Sheet_Header("RACERS");
    int y = Top;
    const SheetCell header[] = {{"RACER", Ink::Grey}, {"UNLOCKED", Ink::Grey}, {"BOOST", Ink::Grey}, {"HIT", Ink::Grey}, {"REQUIRED AT PADS", Ink::Grey}};
    Sheet_Row(Columns, y, header);
    for (i32 character = 0; character < CharacterCount; ++character) {
        y += Step + 1;
        // Also colours the pad names: red while the racer is locked.
        const bool unlocked = ApCharacter_IsAvailable(character);
        const SheetCell cells[] = {{std::string(RacerNames[std::size_t(character)])},
                                   yesOrNo(unlocked),
                                   {boostRank(character)},
                                   hitCell(character),
                                   {padsOf(character), unlocked ? Ink::White : Ink::Red}};
        Sheet_Row(Columns, y, cells);
    }
    Sheet_Legend(Legend, 0);
}

void Tracker_DrawItemsPage() {
    const HubCounts left = ApTracker_CountLeft(-1);
    Sheet_Header("LEFT: " + number(left.race) + " RACE, " + number(left.box) + " BOX, " + number(left.letter) + " LETTER | " + number(left.weaponCrate) +
                 " WEAPON CRATES, " + number(left.quennaCrate) + " QUENNA CRATES, " + number(left.fruit) + " FRUIT");
    drawReceived({.x = Sheet::Margin, .value = 330});
    Column right = {.x = 680, .value = 1000};
    drawGoal(right);
    // `drawGoal` has moved `right.y` below its last line, so this must come after it.
    if (ContentPlan_Get().globalChecks.itemsanity) drawWeapons(right.y + 14);
}

// The range test comes first, as a tab that isn't a hub would index outside `Hubs`.
bool Tracker_HasShop(i32 hub) { return hub >= 0 && hub < TrackerHubTabs && !QuennaShop_Slots(Hubs[std::size_t(hub)].level).empty(); }

// Uses `cursor.tab` as an index without a test, so call it for tabs where `Tracker_HasShop` is
// true.
void Tracker_DrawShop(const TrackerCursor& cursor) {
    static constexpr int Columns[] = {Sheet::Margin, 300, 560, 860};
    constexpr i32 OnPage = 16;
    const std::span<const PlanShopSlot> slots = QuennaShop_Slots(Hubs[std::size_t(cursor.tab)].level);
    Sheet_Header(ApHub_Name(cursor.tab) + "   " + ApQuennaShop_Summary(Hubs[std::size_t(cursor.tab)].level) + "   " + number(ApSession_GetQuennaSpendable()) +
                 " TO SPEND");
    int y = Top;
    const SheetCell header[] = {{"SLOT", Ink::Grey}, {"PRICE", Ink::Grey}, {"ON SALE AT", Ink::Grey}, {"", Ink::Grey}};
    Sheet_Row(Columns, y, header);
    // Shows the page of 16 that holds the cursor: row 18 gives a start of 18 / 16 * 16 = 16, and
    // with 20 slots the indices 16 to 19 are drawn.
    for (i32 i = cursor.row / OnPage * OnPage; i < std::min(i32(slots.size()), cursor.row / OnPage * OnPage + OnPage); ++i) {
        const PlanShopSlot& slot = slots[std::size_t(i)];
        const ShopEntry state = QuennaShop_EntryState(slot);
        // A sold slot counts as on sale too, so the text and colour below must test `isSold`
        // first.
        const bool isSold = state == ShopEntry::Sold, isOnSale = state != ShopEntry::NotOnSale;
        y += Step + 2;
        if (i == cursor.row) Sheet_Bar(Sheet::Margin - 8, y, Sheet::Body.width + 16);
        const SheetCell cells[] = {{"SLOT " + number(i + 1)},
                                   {number(slot.price)},
                                   {number(slot.unlockBanked) + " COLLECTED"},
                                   {isSold     ? "DONE"
                                    : isOnSale ? "ON SALE"
                                               : "LOCKED",
                                    isSold     ? Ink::Grey
                                    : isOnSale ? Ink::Green
                                               : Ink::Red}};
        Sheet_Row(Columns, y, cells);
    }
}
