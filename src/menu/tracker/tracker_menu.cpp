/*
 * Runs the tracker as a page of the menu: each frame turns the tapped buttons into a new cursor
 * and redraws only if something visible has changed. Tracker_Open resets the state and registers
 * `frame` and `leave`. In a frame, followSeed picks the first place, steer moves the cursor or
 * asks to close, the row is clamped, and draw compares the result with what was last drawn. The
 * shared s_cursor decides both what a button does and which page Tracker_DrawPages chooses.
 */
#include "menu/tracker/tracker_menu.h"

#include "ap/content/hub_picture.h"
#include "ap/content/hub_travel.h"
#include "ap/contract/admission.h"
#include "ap/contract/content_plan.h"
#include "ap/contract/seed.h"
#include "ap/runtime/hub_names.h"
#include "ap/runtime/quenna_shop.h"
#include "ap/session/ap_session.h"
#include "core/ids/level.h"
#include "core/ids/pad.h"
#include "core/ids/sound.h"
#include "game/engine/game_globals.h"
#include "game/world/kart/kart_queries.h"
#include "menu/menu_sound.h"
#include "menu/page.h"
#include "menu/pages/page_list.h"
#include "menu/pause_menu.h"
#include "menu/tracker/sheet.h"
#include "menu/tracker/tracker_pages.h"
#include "renderer/overlays.h"
#include "renderer/window_services.h"

#include <algorithm>
#include <utility>

using namespace ids;

namespace {
TrackerCursor s_cursor;
// s_hasStarted is set by start and read by leave, to tell a started activity from a plain exit.
bool s_isOpen, s_hasStarted;
u64 s_seed;  // `ContentPlan_GetBindingGeneration` of the shown seed; 0: the tracker has just opened
void (*s_whenLeft)();

struct Drawn {  // the page is drawn anew when one of these has changed
    TrackerCursor cursor;
    u64 texts;
    bool isConnected;
    bool operator==(const Drawn&) const = default;
} s_drawn;

// The pointer leads into the list of ApTracker_Places, so fetch it again rather than keep it. Null
// for -1 and for an index beyond the list.
const TrackerPlace* placeAt(const TrackerCursor& cursor) {
    const std::vector<TrackerPlace>& places = ApTracker_Places();
    return cursor.place >= 0 && cursor.place < i32(places.size()) ? &places[std::size_t(cursor.place)] : nullptr;
}
const TrackerPlace* chosen() { return placeAt(s_cursor); }

bool isHubTab(const TrackerCursor& cursor) { return cursor.tab < TrackerHubTabs; }

// Tab and place stay as they are, so going back to the map finds the same place in focus.
void show(TrackerView view, i32 row = 0) {
    s_cursor.view = view;
    s_cursor.row = row;
    s_cursor.leg = 0;
}

void goToTab(i32 tab) {
    const i32 count = i32(Tracker_Tabs().size());
    // Wraps at both ends: with 7 tabs, -1 becomes (-1 + 7) % 7 = 6. The fields not named return to
    // their defaults, so the view is the map and there is no place.
    s_cursor = {.tab = (tab + count) % count};
    if (!isHubTab(s_cursor)) return;
    const std::vector<TrackerPlace>& places = ApTracker_Places();
    const i32 next = ApTracker_NextPlace(s_cursor.tab, false);
    const auto first = std::ranges::find(places, s_cursor.tab, &TrackerPlace::hub);
    // Prefers the place proposed by ApTracker_NextPlace, then the first one of the hub, then none.
    s_cursor.place = next >= 0 ? next : first == places.end() ? -1 : i32(first - places.begin());
}

void openWhereSomethingIsToDo() {
    // Outside a hub the index is negative, and hub 0 is taken instead. The next place may lie in
    // another hub, whose tab is then opened.
    const i32 here = std::max(Adventure_CurrentHubIndex(), 0), next = ApTracker_NextPlace(here);
    goToTab(next >= 0 ? ApTracker_Places()[std::size_t(next)].hub : here);
}

i32 rowCount(const TrackerCursor& cursor) {
    const TrackerPlace* const place = placeAt(cursor);
    switch (cursor.view) {
    case TrackerView::Map: return 0;
    case TrackerView::Shop: return i32(QuennaShop_Slots(Hubs[std::size_t(cursor.tab)].level).size());
    case TrackerView::Activities: return place ? i32(place->activities.size()) : 0;
    // One more than the checks, for the sums in row 0.
    case TrackerView::Checks: return place ? i32(StagePad_Checks(*place, cursor.leg).size()) + 1 : 0;
    }
    return 0;
}

void moveRow(u32 tapped) {
    const i32 to = s_cursor.row + ((tapped & PadBit::Down) != 0) - ((tapped & PadBit::Up) != 0);
    // The list doesn't wrap: a step past either end changes nothing and makes no sound.
    if (to == s_cursor.row || to < 0 || to >= rowCount(s_cursor)) return;
    s_cursor.row = to;
    Menu_Play(Sound::MenuMove);
}

void moveFocus(u32 tapped) {
    const i32 dx = ((tapped & PadBit::Right) != 0) - ((tapped & PadBit::Left) != 0), dy = ((tapped & PadBit::Down) != 0) - ((tapped & PadBit::Up) != 0);
    if (!dx && !dy) return;
    // On a diagonal the horizontal step wins. At the edge the present place comes back, so no
    // sound is played.
    const i32 to = Tracker_NeighbourOf(s_cursor, dx, dx ? 0 : dy);
    if (to != s_cursor.place) Menu_Play(Sound::MenuMove);
    s_cursor.place = to;
}

bool mayStart() { return ContentPlan_Get().padClient.trackerPadLaunch; }

void openActivities() {
    const TrackerPlace& place = *chosen();
    // The difference of pointers gives the row, which needs ApTracker_BestActivity to return an
    // element of this very list. It isn't called for an empty one.
    show(TrackerView::Activities, place.activities.empty() ? 0 : i32(&ApTracker_BestActivity(place) - place.activities.data()));
}

// True makes steer close the tracker; after a refusal the list stays open.
bool start() {
    const TrackerPlace* const place = chosen();
    if (!place || s_cursor.row >= i32(place->activities.size())) return false;
    const TrackerActivity& activity = place->activities[std::size_t(s_cursor.row)];
    s_hasStarted = ApTracker_StartDestination(HubTravel_Frame(Game()), place->entry, activity.activity, activity.mode);
    Menu_Play(s_hasStarted ? Sound::MenuChoose : Sound::MenuRefuse);
    return s_hasStarted;
}

void steerMap(u32 tapped) {
    // Comes before the test for a place, so the shop also opens in a hub that has none.
    if (tapped & PadBit::R2 && Tracker_HasShop(s_cursor.tab)) return show(TrackerView::Shop);
    if (!chosen()) return;
    moveFocus(tapped);
    if (!(tapped & (PageKey::Confirm | PageKey::Square))) return;
    Menu_Play(Sound::MenuChoose);
    if (tapped & PageKey::Square) return show(TrackerView::Checks, StagePad_FirstRow(*chosen()));
    // When launching is off, Confirm opens the first check in row 1, or row 0 if there are no
    // checks.
    mayStart() ? openActivities() : show(TrackerView::Checks, std::min(1, i32(chosen()->checks.size())));
}

void steerChecks(u32 tapped) {
    const i32 legs = StagePad_TrackCount(*chosen()), by = ((tapped & PadBit::R1) != 0) - ((tapped & PadBit::L1) != 0);
    if (by && legs > 1) {
        s_cursor.leg = (s_cursor.leg + by + legs) % legs;
        // Each race has its own list, so the row starts again before moveRow applies Up or Down to
        // it.
        s_cursor.row = StagePad_FirstRow(*chosen());
        Menu_Play(Sound::MenuMove);
    }
    moveRow(tapped);
}

i32 clickedTab() {
    int x, y;
    return Canvas_TakeClick(x, y) ? Sheet_TabAt(x, y, Tracker_Tabs().size()) : -1;
}

// True: the tracker closes.
bool steer(u32 tapped) {
    // The click is fetched before any branch, so it is used up even when Back wins.
    const i32 by = ((tapped & PadBit::R1) != 0) - ((tapped & PadBit::L1) != 0), clicked = clickedTab();
    const bool isList = s_cursor.view != TrackerView::Map;
    // On the map Square opens the checks, so there it must not count as Back.
    if (tapped & (isList ? PageKey::Back : PageKey::Back & ~PageKey::Square)) {
        Menu_Play(Sound::MenuBack);
        if (!isList) return true;
        show(TrackerView::Map);
    } else if (clicked >= 0 || (by && s_cursor.view != TrackerView::Checks)) {
        Menu_Play(Sound::MenuMove);
        // A click beats L1 and R1. While checks are shown those buttons change the race, and only
        // a click changes the tab.
        goToTab(clicked >= 0 ? clicked : s_cursor.tab + by);
    } else if (s_cursor.view == TrackerView::Checks) {
        steerChecks(tapped);
    } else if (isList) {
        moveRow(tapped);
        return s_cursor.view == TrackerView::Activities && (tapped & PageKey::Confirm) && start();
    } else if (isHubTab(s_cursor)) {
        steerMap(tapped);
    }
    return false;
}

std::string of(i32 row, i32 count) { return std::to_string(row) + '/' + std::to_string(count); }

// Signs such as ^ and * stand for buttons; Sheet_Footer passes the text through
// UiText_MapPadGlyphs.
std::string footer(const TrackerCursor& cursor) {
    if (!isHubTab(cursor)) return std::string(Tracker_HasRacersTab() ? "L1/R1 HUBS, RACERS, ITEMS" : "L1/R1 HUBS, ITEMS") + "   MOUSE < > TABS   ^ BACK";
    const TrackerPlace* const place = placeAt(cursor);
    switch (cursor.view) {
    case TrackerView::Map: return std::string("L1/R1 TABS   D-PAD FOCUS   * ") + (mayStart() ? "ACTIVITIES" : "INSPECT") + "   [ CHECKS   ^ BACK";
    case TrackerView::Shop: return "UP/DOWN SLOTS " + of(cursor.row + 1, rowCount(cursor)) + "   ^ BACK";
    case TrackerView::Checks:
        // Row 0 holds the sums, so both numbers leave it out: with 12 checks, row 3 reads 3/12 and
        // the sums read 0/12.
        return "L1/R1 TRACK " + of(cursor.leg + 1, StagePad_TrackCount(*place)) + "   UP/DOWN CHECKS " + of(cursor.row, rowCount(cursor) - 1) + "   ^ BACK";
    case TrackerView::Activities: break;
    }
    if (!place || cursor.row >= i32(place->activities.size())) return "^ BACK";
    return place->activities[std::size_t(cursor.row)].isReplay() ? "* REPLAY   ^ BACK" : "* START   ^ BACK";
}

void draw() {
    const Drawn now = {s_cursor, ApEntry_TextGeneration(), ApSession_IsSlotConnected()};
    if (g_canvas.shown && now == s_drawn) return;
    // A hidden canvas is shown again and drawn even if nothing has changed.
    if (!g_canvas.shown) Canvas_Show([] { return s_isOpen; });
    s_drawn = now;
    Tracker_DrawPages(s_cursor);
}

// Chooses the place that the tracker shows first: when the tracker opens, and again when the seed has changed.
void followSeed() {
    // Stores the new value and compares the old one in one step, so each change moves the cursor
    // just once.
    if (const u64 seed = ContentPlan_GetBindingGeneration(); std::exchange(s_seed, seed) != seed) openWhereSomethingIsToDo();
}

bool frame(u32 tapped) {
    followSeed();
    if (!ContentPlan_IsBound() || steer(tapped)) return true;
    // The inner max keeps the upper bound from falling below 0 when there are no rows, as
    // std::clamp requires.
    s_cursor.row = std::clamp(s_cursor.row, 0, std::max(rowCount(s_cursor) - 1, 0));  // the list may have become shorter
    draw();
    return false;
}

void leave() {
    s_isOpen = false;
    Canvas_Hide();
    Window_ShowPointer(false);
    HubPicture_Release();
    // A started activity closes the pause menu as well; otherwise control returns to whoever
    // opened the tracker.
    if (s_hasStarted)
        Pause_Close();
    else
        s_whenLeft();
}
}  // namespace

const std::vector<std::string>& Tracker_Tabs() {
    // One list is refilled at every call, so a reference kept from before shows the new contents.
    // ITEMS must stay last, because Tracker_DrawPages finds it by that.
    static std::vector<std::string> tabs;
    tabs.clear();
    for (i32 hub = 0; hub < TrackerHubTabs; ++hub) tabs.push_back(ApHub_Name(hub));
    if (Tracker_HasRacersTab()) tabs.push_back("RACERS");
    tabs.push_back("ITEMS");
    return tabs;
}

bool Tracker_HasRacersTab() {
    const ContentPlan& plan = ContentPlan_Get();
    return plan.racers.present || plan.globalChecks.hitCharacter || plan.capability.boostMode == 2;
}

void Tracker_DrawPages(const TrackerCursor& cursor) {
    Sheet_Begin(Tracker_Tabs(), cursor.tab, !ApSession_IsSlotConnected());
    // Tested before the racers, because index 5 is ITEMS when there is no RACERS tab. The last
    // branch serves both the map and the activities.
    if (cursor.tab == i32(Tracker_Tabs().size()) - 1)
        Tracker_DrawItemsPage();
    else if (cursor.tab >= TrackerHubTabs)
        Tracker_DrawRacersPage();
    else if (cursor.view == TrackerView::Checks)
        StagePad_DrawPanel(cursor);
    else if (cursor.view == TrackerView::Shop)
        Tracker_DrawShop(cursor);
    else
        Tracker_DrawHubMapPage(cursor);
    Sheet_Footer(footer(cursor));
}

void Tracker_Open(void (*whenLeft)()) {
    // Must not be null: leave calls it without a test.
    s_whenLeft = whenLeft;
    s_isOpen = true;
    Window_ShowPointer(true);  // the tabs can be clicked
    s_hasStarted = false;
    s_drawn = {};
    s_seed = 0;
    Pages_Begin(
        "tracker", [] { return Page{.frame = frame}; }, leave);
}
