// The pages of a seed's tracker.
#pragma once
#include "ap/runtime/tracker.h"

enum class TrackerView { Map, Activities, Checks, Shop };

struct TrackerCursor {
    i32 tab = 0;  // hubs 0 to 4, then the racers in some seeds, then the items
    TrackerView view = TrackerView::Map;
    i32 place = -1;  // index in `ApTracker_Places`, -1 none
    i32 row = 0, leg = 0;
    bool operator==(const TrackerCursor&) const = default;
};
const std::vector<std::string>& Tracker_Tabs();
inline constexpr i32 TrackerHubTabs = 5;
bool Tracker_HasRacersTab();
bool Tracker_HasShop(i32 hub);

// The canvas keeps a drawn page, so draw only after a change.
void Tracker_DrawPages(const TrackerCursor& cursor);
void Tracker_DrawHubMapPage(const TrackerCursor& cursor);
void Tracker_DrawRacersPage();
void Tracker_DrawItemsPage();
void Tracker_DrawShop(const TrackerCursor& cursor);
void StagePad_DrawPanel(const TrackerCursor& cursor);  // row 0: sums of checks; other rows: a list of checks
i32 StagePad_FirstRow(const TrackerPlace& place);      // 1 if the place has checks, but the table in row 0 counts none of them; otherwise 0
i32 StagePad_TrackCount(const TrackerPlace& place);
std::vector<TrackerCheck> StagePad_Checks(const TrackerPlace& place, i32 leg);

// Next place on the map in the direction (dx, dy), or the present place. -1: the hub has no places.
i32 Tracker_NeighbourOf(const TrackerCursor& cursor, i32 dx, i32 dy);
