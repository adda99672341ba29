// The tracker's page of a hub.
#include "ap/content/hub_picture.h"
#include "ap/runtime/hub_names.h"
#include "core/settings.h"
#include "game/asks/menus.h"
#include "menu/tracker/sheet.h"
#include "menu/tracker/tracker_pages.h"

#include <algorithm>
#include <climits>
#include <cstdlib>

namespace {
constexpr SheetArea MapArea = {Sheet::Margin, Sheet::Body.y, 640, Sheet::Body.height}, Beside = {700, Sheet::Body.y, 540, Sheet::Body.height};
constexpr int Inner = 16;

struct MapPlace {
    i32 place;  // index in `ApTracker_Places`
    int x, y;
};

struct MapFrame {  // place of the hub's picture on the canvas
    int x, y, width, height;
};
// Fits the picture into the map area, centred, with its proportions kept: with room for 608 by
// 400, a 200 by 100 picture becomes 608 by 304, and a square one 400 by 400. Neither side of the
// picture may be 0.
MapFrame frameOf(const HubPicture& picture) {
    const int width = MapArea.width - 2 * Inner, height = MapArea.height - 4 * Inner;
    const int shownWidth = std::min(width, height * picture.width / picture.height), shownHeight = shownWidth * picture.height / picture.width;
    return {MapArea.x + (MapArea.width - shownWidth) / 2, MapArea.y + (MapArea.height - shownHeight) / 2, shownWidth, shownHeight};
}

// Places of a hub without a map, and places that the map lacks, are shown in rows.
MapPlace inRows(i32 place, int number) {
    // `number` counts from 0: number 4 is the second in the second row, 310 right of and 170 below
    // the area's corner.
    constexpr int InRow = 3, StepX = 200, StepY = 110;
    return {place, MapArea.x + 110 + number % InRow * StepX, MapArea.y + 60 + number / InRow * StepY};
}

// Gives the middle of each mark on the canvas, in the order of `ApTracker_Places`. Drawing and
// `Tracker_NeighbourOf` both use it, so the cursor moves between the points that are seen.
std::vector<MapPlace> placesOf(i32 hub) {
    const HubPicture* const picture = HubPicture_Get(hub);
    const std::vector<TrackerPlace>& places = ApTracker_Places();
    std::vector<MapPlace> shown;
    // Counts just the places without a mark, so the rows have no gaps.
    int loose = 0;
    for (std::size_t i = 0; i < places.size(); ++i) {
        if (places[i].hub != hub) continue;
        const auto isHere = [&](const HubPicture::Mark& mark) { return mark.pad == places[i].entry.pad; };
        // Without a picture the iterator is empty and must not be compared, so the next line tests
        // `picture` first.
        const auto mark = picture ? std::ranges::find_if(picture->marks, isHere) : std::vector<HubPicture::Mark>::const_iterator{};
        if (!picture || mark == picture->marks.end()) {
            shown.push_back(inRows(i32(i), loose++));
            continue;
        }
        const MapFrame frame = frameOf(*picture);
        // Marks are in pixels of the picture: x 50 in a picture 200 wide, shown 608 wide, lies 152
        // from the frame's left edge.
        shown.push_back({i32(i), frame.x + mark->x * frame.width / picture->width, frame.y + mark->y * frame.height / picture->height});
    }
    return shown;
}

u32 colourOf(const TrackerPlace& place) {
    switch (place.state) {
    case TrackerState::InLogic: return Ink::Green;
    // With the setting off, a place partly in logic looks like one wholly in logic.
    case TrackerState::SomeInLogic: return g_settings.trackerPartialColour ? Ink::Orange : Ink::Green;
    case TrackerState::Locked:
    case TrackerState::OutOfLogic: return Ink::Red;
    case TrackerState::Unknown: return Ink::Blue;
    case TrackerState::Done: return place.isGarage() ? Ink::Gold : Ink::Grey;
    case TrackerState::Closed: break;
    }
    return Ink::Grey;
}

// Radius of the mark. `labelOf` also uses it to keep the name below the mark.
int sizeOf(const TrackerPlace& place) { return place.isGarage() ? 15 : 11; }

void drawMark(const TrackerPlace& place, int x, int y, bool isChosen) {
    constexpr u32 Black = 0xFF000000;
    const int size = sizeOf(place);
    // Drawn first and 3 larger, so it remains as a dark rim. For a pad of radius 11 the rim
    // reaches 14 and the ring of the chosen place 20.
    Overlay_DrawDisc(x, y, size + 3, Black, 0);
    Overlay_DrawDisc(x, y, size, colourOf(place), place.isOpen() || place.state == TrackerState::Done ? 0 : 4);  // open or finished places are filled
    if (isChosen) Overlay_DrawDisc(x, y, size + 9, Ink::White, 3);
}

struct MapLabel {
    SheetArea area;
    std::string text;
    u32 colour;

    // Compares doubled distances of the middles to avoid halves. Labels at 100 and 180, 100 and 60
    // wide, give 120 < 160 and overlap. With the second at 200 both sides are 160, so labels that
    // just touch may both stay.
    bool covers(const MapLabel& other) const {
        return std::abs(2 * (area.x - other.area.x) + area.width - other.area.width) < area.width + other.area.width &&
               std::abs(area.y - other.area.y) < area.height;
    }
};

MapLabel labelOf(const TrackerPlace& place, int x, int y, bool isChosen) {
    constexpr int Widest = 170;
    const std::string name = place.name == "?" ? "DESTINATION " + std::to_string(place.entry.dest) : place.name;
    const int width = std::min(Overlay_TextWidth(name.c_str(), int(name.size()), Sheet::SmallSize), Widest);
    // Centres the label under the mark but keeps it 4 inside the map. The cap on `width` also
    // keeps the lower limit below the upper one, as `std::clamp` needs.
    const int left = std::clamp(x - width / 2, MapArea.x + 4, MapArea.x + MapArea.width - width - 4);
    // A missing racer outranks the choice: the label is red even when chosen.
    return {{left, y + sizeOf(place) + 8, width, Sheet::SmallSize}, name, place.hasRacer ? isChosen ? Ink::White : Ink::Grey : Ink::Red};
}

// Labels that would cover an earlier label are left out, so the chosen place comes first.
void drawLabels(const std::vector<MapPlace>& shown, i32 chosen) {
    std::vector<MapLabel> labels;
    const auto add = [&](const MapPlace& at) {
        const MapLabel label = labelOf(ApTracker_Places()[std::size_t(at.place)], at.x, at.y, at.place == chosen);
        if (std::ranges::none_of(labels, [&](const MapLabel& other) { return other.covers(label); })) labels.push_back(label);
    };
    for (const MapPlace& at : shown)
        if (at.place == chosen) add(at);
    // Meets the chosen place a second time, but its first label covers the copy, so it isn't added
    // twice.
    std::ranges::for_each(shown, add);
    for (const MapLabel& label : labels) Sheet_Text(label.text, label.area.x, label.area.y, label.area.width, label.colour, Sheet::SmallSize);
}

// Later drawing covers earlier: panel, picture, marks, then labels. Without a picture the marks
// stand in rows on the bare panel.
void drawMap(const TrackerCursor& cursor) {
    constexpr u32 Dim = 0xFFA0A0A0;
    Sheet_Panel(MapArea);
    if (const HubPicture* const picture = HubPicture_Get(cursor.tab)) {
        const MapFrame frame = frameOf(*picture);
        Overlay_BlitImage(picture->pixels.data(), picture->width, picture->height, frame.x, frame.y, frame.width, frame.height, Dim);
    }
    const std::vector<MapPlace> shown = placesOf(cursor.tab);
    for (const MapPlace& at : shown) drawMark(ApTracker_Places()[std::size_t(at.place)], at.x, at.y, at.place == cursor.place);
    drawLabels(shown, cursor.place);
}

// For a pad, the first activity alone decides between cup, crystal and plain checks.
const char* headingOf(const TrackerPlace& place) {
    if (place.isGarage()) return "BOSS CHECK";
    if (place.activities.empty()) return "CHECKS";
    const i32 activity = place.activities[0].activity;
    return activity == Activity::Cup ? "CUP CHECK" : activity == Activity::CrystalChallenge ? "CRYSTAL CHECK" : "CHECKS";
}

// Drops the first word of item boxes to save width: "ITEM BOX 3" becomes "BOX 3".
std::string rowText(const TrackerCheck& check) {
    constexpr std::string_view Item = "ITEM BOX";
    return check.name.starts_with(Item) ? check.name.substr(Item.find("BOX")) : check.name;
}

void drawChecks(const TrackerPlace& place, int y) {
    constexpr int Dot = 24;
    const int x = Beside.x + Inner, bottom = Beside.y + Beside.height - Sheet::LineHeight, width = Beside.width - 2 * Inner;
    const CheckCounts& boxes = place.families[std::size_t(CheckFamily::Box)];
    const bool areShared = std::ranges::any_of(place.checks, [](const TrackerCheck& c) { return c.family == CheckFamily::Box && c.isShared; });
    Sheet_Text(headingOf(place), x, y, width, Ink::Orange, Sheet::SmallSize);
    Sheet_Text(std::to_string(place.counts.done) + '/' + std::to_string(place.counts.total()), x + width - 80, y, 80, Ink::Grey, Sheet::SmallSize);
    y += Sheet::LineHeight;
    if (areShared) {
        Sheet_Text("BOX IN " + std::to_string(boxes.inLogic) + ", ANY ROUTE", x, y, width, Ink::Blue);
        y += Sheet::LineHeight;
    }
    std::vector<const TrackerCheck*> rows;  // checks in logic come first, done ones last
    // One pass for each state keeps the place's own order within a state. Absent checks match no
    // pass and aren't listed.
    for (const CheckState state : {CheckState::InLogic, CheckState::Unknown, CheckState::OutOfLogic, CheckState::Done})
        for (const TrackerCheck& check : place.checks)
            if (check.state == state) rows.push_back(&check);
    for (std::size_t i = 0; i < rows.size(); ++i) {
        const TrackerCheck* const check = rows[i];
        // With 10 checks and room for 7, the eighth line reads "(+3 MORE)". A single check left
        // over is drawn itself, as the note would take the same line.
        if (const std::size_t left = rows.size() - i; left > 1 && y + Sheet::LineHeight > bottom)
            return Sheet_Text("(+" + std::to_string(left) + " MORE)", x + Dot + 8, y, width, Ink::Grey);
        Tracker_DrawLogicDot(x, y, check->state);
        Sheet_Text(rowText(*check), x + Dot + 8, y, width - Dot - 8, check->state == CheckState::Done ? Ink::Grey : Ink::White);
        y += Sheet::LineHeight;
    }
}

void drawPlace(const TrackerPlace& place) {
    const SheetArea text = {Beside.x + Inner, Beside.y + Inner, Beside.width - 2 * Inner, Beside.height};
    Sheet_Text(place.isGarage() ? place.name : place.name + (place.state == TrackerState::Closed ? "" : " PAD"), text.x, text.y, text.width, Ink::White,
               Sheet::TitleSize);
    int y = text.y + Sheet::TitleSize + 12;
    for (const std::string& line : {place.subject, place.stage}) {
        if (line.empty()) continue;
        Sheet_Text(line, text.x, y, text.width, Ink::Blue);
        y += Sheet::LineHeight;
    }
    // For an open place, the remaining requirements concern its later modes, so the text says so.
    const std::string wants = place.isOpen() && !place.wants.empty() ? "LATER MODES LOCKED   " + place.wants : place.wants;
    if (!wants.empty()) y = Sheet_Lines(wants, {text.x, y, text.width, 4 * Sheet::LineHeight}, Ink::Orange);
    drawChecks(place, y + 8);
}

// Takes the place of `drawPlace` when choosing what to start. `row` is an index in
// `place.activities`, and an index outside it marks no line.
void drawActivities(const TrackerPlace& place, i32 row) {
    const int x = Beside.x + Inner, width = Beside.width - 2 * Inner;
    Sheet_Text(place.name, x, Beside.y + Inner, width, Ink::White, Sheet::TitleSize);
    int y = Beside.y + 80;
    if (place.activities.empty()) {
        Sheet_Text("NOTHING TO START HERE", x, y, width, Ink::Grey);
        y += Sheet::LineHeight;
    }
    for (i32 i = 0; i < i32(place.activities.size()); ++i, y += Sheet::LineHeight + 8) {
        const TrackerActivity& activity = place.activities[std::size_t(i)];
        // The bar comes before the texts, which would otherwise lie beneath it.
        if (i == row) Sheet_Bar(x - 6, y, width + 12);
        Sheet_Text(ApTracker_ActivityName(activity.activity) + (activity.lacks.empty() ? "" : ": " + activity.lacks), x, y, width - 120);
        Sheet_Text(activity.isReplay() ? "REPLAY" : "START", x + width - 110, y, 110, activity.isReplay() ? Ink::Blue : Ink::Green);
    }
    if (!place.wants.empty()) Sheet_Lines(place.wants, {x, y + 20, width, 4 * Sheet::LineHeight}, Ink::Orange);
}

std::string countsOf(i32 hub) {
    const HubCounts left = ApTracker_CountLeft(hub);
    const std::string shared = left.shared ? " | " + std::to_string(left.shared) + " SHARED" : "";
    return ApHub_Name(hub) + ": " + std::to_string(left.race) + " RACE CHECKS, " + std::to_string(left.box) + " BOXES, " + std::to_string(left.letter) +
           " LETTERS LEFT" + shared;
}
}  // namespace

void Tracker_DrawHubMapPage(const TrackerCursor& cursor) {
    static constexpr std::pair<const char*, u32> Checks[] = {
        {"GREEN ALL IN LOGIC", Ink::Green}, {"ORANGE SOME IN", Ink::Orange}, {"RED OUT", Ink::Red}, {"BLUE UNKNOWN", Ink::Blue}};
    static constexpr std::pair<const char*, u32> Places[] = {{"GREEN OPEN", Ink::Green},
                                                             {"RED LOCKED", Ink::Red},
                                                             {"GOLD BOSS BEATEN", Ink::Gold},
                                                             {"GREY DONE", Ink::Grey},
                                                             {"LETTER LOCK NEEDS ITEM", Ink::White}};
    Sheet_Header(countsOf(cursor.tab) + (Tracker_HasShop(cursor.tab) ? UiText_MapPadGlyphs("   R2 SLOTS") : ""));
    drawMap(cursor);
    Sheet_Panel(Beside);
    // A negative place means that none is chosen, and the panel stays empty.
    if (cursor.place >= 0) {
        const TrackerPlace& place = ApTracker_Places()[std::size_t(cursor.place)];
        cursor.view == TrackerView::Activities ? drawActivities(place, cursor.row) : drawPlace(place);
    }
    Sheet_Legend(Checks, 0);
    Sheet_Legend(Places, 1);
}

// Finds the mark to move to in the direction dx, dy, where y grows downwards. With nothing
// suitable ahead the cursor stays where it is.
i32 Tracker_NeighbourOf(const TrackerCursor& cursor, i32 dx, i32 dy) {
    const std::vector<MapPlace> places = placesOf(cursor.tab);
    const auto from = std::ranges::find(places, cursor.place, &MapPlace::place);
    // The cursor's place may not be in this hub; then the first place here is taken, or -1 if
    // there is none.
    if (from == places.end()) return places.empty() ? -1 : places.front().place;
    i32 best = cursor.place, least = INT_MAX;
    for (const MapPlace& to : places) {
        // Moving right (1, 0), a mark 100 to the right and 30 lower has `ahead` 100 and `aside`
        // 30, so it scores 160 and loses to a level one at 150. One 250 lower is left out, since
        // 250 > 2 * 100.
        const i32 ahead = (to.x - from->x) * dx + (to.y - from->y) * dy, aside = std::abs((to.x - from->x) * dy) + std::abs((to.y - from->y) * dx);
        if (ahead > 0 && aside <= 2 * ahead && ahead + 2 * aside < least) best = to.place, least = ahead + 2 * aside;
    }
    return best;
}
