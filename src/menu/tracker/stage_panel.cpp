// The checks of a pad or garage in the tracker.
#include "ap/contract/content_plan.h"
#include "ap/contract/seed.h"
#include "ap/runtime/item_names.h"
#include "ap/runtime/requirement_text.h"
#include "ap/session/ap_session.h"
#include "core/ids/character.h"
#include "core/ids/location.h"
#include "core/ids/pad_number.h"
#include "menu/tracker/sheet.h"
#include "menu/tracker/tracker_pages.h"

#include <algorithm>
#include <array>

using namespace ids;

namespace {
constexpr int Left = 114, Width = 1052;

// Null both for a pad without a record and for a pad that is no cup, so callers use the result as
// their test for a cup.
const PlanPad* cupOf(const TrackerPlace& place) {
    const PlanPad* const pad = ContentPlan_GetTrackRecord(place.entry.pad);
    return pad && pad->isCup ? pad : nullptr;
}

// `leg` counts from 0 and indexes the cup's races, so it must stay below CupLegs; leg 1 is shown
// as RACE 2. At a garage any leg but 0 means the rematch.
std::string titleOf(const TrackerPlace& place, i32 leg) {
    if (const PlanPad* const cup = cupOf(place))
        return place.name + ": RACE " + std::to_string(leg + 1) + " OF " + std::to_string(PlanPad::CupLegs) + " | " + cup->legs[std::size_t(leg)].name;
    if (!place.isGarage()) return place.name;
    return place.name + (place.subject.empty() ? "" : " | " + place.subject) + (place.stage.empty() ? "" : " | " + place.stage) + " BOSS RACE" +
           (leg ? " REMATCH" : "");
}

// Empty when nothing is wanted or the place is done. A pad that is open but still wants something
// is locked only in its later stage or modes, which is why isOpen is asked before the stage text
// is looked at.
std::string lockLine(const TrackerPlace& place) {
    if (place.wants.empty() || place.state == TrackerState::Done) return {};
    if (place.isGarage()) return "BOSS LOCKED   " + place.wants;
    if (!place.isOpen()) return "PAD LOCKED   " + place.wants;
    return place.stage.starts_with("Stage 2:") ? "STAGE 2 LOCKED   STAGE 2   " + place.wants : "LATER MODES LOCKED   " + place.wants;
}

// With mode 1 all places share one location. Otherwise the location belongs to the race of the
// cup, to the pad or to the garage's encounter, where leg 1 reads the entry right after the
// garage's own. 0 means there is none, and Quenna_DrawTenLabel then draws nothing.
i64 tenQuennaOf(const TrackerPlace& place, i32 leg) {
    const ContentPlan& plan = ContentPlan_Get();
    if (plan.trackChecks.quennaMode == 1) return Loc::QuennaGlobal;
    if (const PlanPad* const pad = ContentPlan_GetTrackRecord(place.entry.pad))
        return pad->isCup ? pad->legs[std::size_t(leg)].quennaLocation : pad->quennaLocation;
    return place.isGarage() ? plan.encounters[std::size_t(place.entry.pad - PadNumber::Garage0 + leg)].quennaLocation : 0;
}

void Quenna_DrawTenLabel(int x, int y, i64 location) {
    constexpr int Tick = 2, Ring = 1, MarkX = 49, MarkY = 3;
    if (location <= 0 || !ApSession_IsSlotLocation(location)) return;
    // The star marks the location that is shared by all places.
    Sheet_Text(location == Loc::QuennaGlobal ? "10Q*" : "10Q", x, y, MarkX, Ink::White, Sheet::SmallSize);
    Overlay_DrawStatusMark(x + MarkX, y + MarkY, ApSession_IsLocationChecked(location) ? Tick : Ring);
}

struct Family {
    const char* name;
    CheckFamily family;
};
constexpr std::array Families = {Family{"WEAPON CRATES", CheckFamily::WeaponCrate}, Family{"QUENNA CRATES", CheckFamily::QuennaCrate},
                                 Family{"QUENNA FRUIT", CheckFamily::QuennaFruit}, Family{"ITEMSANITY USE", CheckFamily::Weapon},
                                 Family{"HIT CHARACTER", CheckFamily::Hit}};

// The returned test holds a reference to `place`, so use it only while that place exists.
auto isIn(const TrackerPlace& place) {
    return [&place](const Family& row) { return place.families[std::size_t(row.family)].total() > 0; };
}

void drawFamilies(const TrackerPlace& place) {
    static constexpr int Columns[] = {Left, 434, 654, 834, 994};
    constexpr int Step = 38;
    // A copy, because the partition reorders it. Families with checks here come first, and both
    // groups keep the order of the table.
    auto families = Families;
    std::ranges::stable_partition(families, isIn(place));
    int y = 284;
    const SheetCell header[] = {{"CHECK FAMILY"}, {"DONE / TOTAL"}, {"IN LOGIC"}, {"OUT"}, {"UNKNOWN"}};
    Sheet_Row(Columns, y, header);
    for (const Family& row : families) {
        y += Step;
        const CheckCounts& counts = place.families[std::size_t(row.family)];
        if (!counts.total()) {
            const SheetCell cells[] = {{row.name}, {"NO CHECK HERE", Ink::Grey}};
            Sheet_Row(Columns, y, cells);
            continue;
        }
        const SheetCell cells[] = {{row.name},
                                   {std::to_string(counts.done) + " / " + std::to_string(counts.total())},
                                   {std::to_string(counts.inLogic), Ink::Green},
                                   {std::to_string(counts.outOfLogic), Ink::Red},
                                   {std::to_string(counts.unknown), Ink::Grey}};
        Sheet_Row(Columns, y, cells);
    }
    // With the header at 284 and five rows of 38, the last row is at 474 and this line at 512,
    // just above the notes that start at 550. A sixth family would push it into them.
    if (const i32 rule = ContentPlan_Get().trackChecks.quennaMode)
        Sheet_Text(rule == 1 ? "10 QUENNA GLOBAL" : "REACH 10 QUENNA", Left, y + Step, Width, Ink::Grey);
}

void drawNotes(const TrackerPlace& place) {
    const PlanGlobalChecks& checks = ContentPlan_Get().globalChecks;
    Sheet_Text(ApTracker_SharedVia(place), Left, 550, Width, Ink::Blue, Sheet::SmallSize);
    Sheet_Text("QUENNA CRATES + FRUIT: QUENNASANITY   WEAPON CRATES: ITEMBOXSANITY", Left, 580, Width, Ink::White, Sheet::SmallSize);
    // The case with both flags must be tested first, since each of the next two looks at one flag
    // alone.
    Sheet_Text(checks.itemsanity && checks.hitCharacter ? "WEAPON USES IN ITEMS | HIT CHECKS IN RACERS"
               : checks.itemsanity                      ? "SEE ITEMS FOR INDIVIDUAL WEAPON USES"
               : checks.hitCharacter                    ? "SEE RACERS FOR INDIVIDUAL HIT CHECKS"
                                                        : "COUNTS ARE SHARED ACROSS RACE, CUP AND BOSS ROUTES",
               Left, 608, Width, Ink::White, Sheet::SmallSize);
}

SheetCell statusOf(const TrackerCheck& check) {
    switch (check.state) {
    case CheckState::Absent: return {"ABSENT", Ink::Blue};
    case CheckState::Done: return {"DONE", Ink::Grey};
    case CheckState::Unknown: return {"UNKNOWN", Ink::Blue};
    case CheckState::InLogic: return {"IN LOGIC", Ink::Green};
    // Leaves the switch so that the missing items are looked up only for a check that is out of
    // logic.
    case CheckState::OutOfLogic: break;
    }
    return {"OUT   " + ApLogic_DescribeMissing(check.location), Ink::Red};
}

// The status text may run from 600 to 1158, which is the end column less the gap; a longer list of
// missing items is shrunk by Sheet_Row.
void Tracker_DrawEntryDetail(const TrackerCheck& check, int y) {
    static constexpr int Columns[] = {150, 600, Left + Width};  // the last one is where the texts end
    const SheetCell cells[] = {{check.name}, statusOf(check)};
    Tracker_DrawLogicDot(Left, y, check.state);
    Sheet_Row(Columns, y, cells);
}

// `row` counts from 0 within `checks`, without the row of sums. The division finds the page: row
// 10 gives 10 / 8 * 8 = 8, so checks 8 to 15 are drawn, and row 10 is the third line at 276 + 2 *
// 38 = 352.
void drawDetails(const TrackerPlace& place, const std::vector<TrackerCheck>& checks, i32 row) {
    constexpr i32 OnPage = 8;
    constexpr int Top = 276, Step = 38;
    for (i32 i = row / OnPage * OnPage; i < std::min(i32(checks.size()), row / OnPage * OnPage + OnPage); ++i) {
        const int y = Top + i % OnPage * Step;
        // The bar reaches 8 pixels past the text on both sides and has to be drawn before the
        // entry.
        if (i == row) Sheet_Bar(Left - 8, y, Width + 16);
        Tracker_DrawEntryDetail(checks[std::size_t(i)], y);
    }
    if (row < i32(checks.size())) Sheet_Text(ApTracker_SharedVia(place, checks[std::size_t(row)].location), Left, 580, Width, Ink::Blue, Sheet::SmallSize);
    Sheet_Text("CHECK STATES INCLUDE ANY ROUTE", Left, 608, Width, Ink::White, Sheet::SmallSize);
}
}  // namespace

// The number of values that `leg` can take: the races of a cup, the boss race and its rematch in
// the garage of Zyrox if the seed has the final encounter, otherwise one. tenQuennaOf and titleOf
// index with `leg`, so a cursor must stay below this.
i32 StagePad_TrackCount(const TrackerPlace& place) {
    if (cupOf(place)) return PlanPad::CupLegs;
    const bool hasRematch = place.entry.pad == PadNumber::Garage0 + i32(BossId::Zyrox) && ContentPlan_Get().encounters[PlanEncounter::ZyroxFinal].present;
    return hasRematch ? 2 : 1;
}

// For a cup: the checks of the race `leg` and of the whole cup, and the wins of the other races.
std::vector<TrackerCheck> StagePad_Checks(const TrackerPlace& place, i32 leg) {
    const PlanPad* const cup = cupOf(place);
    if (!cup) return place.checks;
    const ApCheckList names = ApCheck_BuildPadCheckList(*cup, leg);
    std::vector<TrackerCheck> checks;
    for (const TrackerCheck& check : place.checks) {
        const auto named = std::ranges::find(names, check.location, &NamedLocation::location);
        // `legs` has one bit for each race, and 0 ties the check to no single race. With legs 5,
        // which is binary 101, the check belongs to races 0 and 2; in race 1 it is kept only if
        // the list of names has it.
        const bool isNamed = named != names.end(), isHere = !check.legs || check.legs >> leg & 1;
        if (!isNamed && !isHere) continue;
        checks.push_back(check);
        // Renames the copy, so the place keeps its own name for the check and another race can
        // show a different one.
        if (isNamed) checks.back().name = named->name;
    }
    return checks;
}

// A place without checks also gets row 0, because there is no row 1 to go to.
i32 StagePad_FirstRow(const TrackerPlace& place) { return std::ranges::any_of(Families, isIn(place)) || place.checks.empty() ? 0 : 1; }

// `cursor.place` must be a valid index, since it isn't tested here. The list of checks follows
// `cursor.leg`, but the counts are those of the place and stay the same when the race of a cup
// changes.
void StagePad_DrawPanel(const TrackerCursor& cursor) {
    const TrackerPlace& place = ApTracker_Places()[std::size_t(cursor.place)];
    const std::vector<TrackerCheck> checks = StagePad_Checks(place, cursor.leg);
    const CheckCounts& counts = place.counts;
    Sheet_Panel({Left - 34, 148, Width + 68, 500});
    Sheet_Text(titleOf(place, cursor.leg), Left, 168, Width, Ink::White, Sheet::TitleSize);
    Sheet_Text(lockLine(place), Left, 208, Width, Ink::Orange);
    Sheet_Text("CHECKS " + std::to_string(counts.done) + '/' + std::to_string(counts.total()) + " DONE   IN " + std::to_string(counts.inLogic) + "   OUT " +
                   std::to_string(counts.outOfLogic) + "   UNKNOWN " + std::to_string(counts.unknown),
               Left, 240, Width);
    Quenna_DrawTenLabel(Left + Width - 70, 242, tenQuennaOf(place, cursor.leg));
    // Row 0 is the table of sums, so row n shows check n - 1.
    if (cursor.row > 0) return drawDetails(place, checks, cursor.row - 1);
    drawFamilies(place);
    drawNotes(place);
}
