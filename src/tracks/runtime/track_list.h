// The list of tracks for all menus, with its filter and selection.
#pragma once
#include "core/digest.h"
#include "tracks/store/package_presentation.h"

#include <string>
#include <string_view>
#include <vector>

namespace RacedAs {  // bits. Race: against computer karts; Laps: without them
inline constexpr u32 Race = 1, Laps = 2;
}

struct TrackListEntry {
    std::string id;    // the package's pin
    std::string uuid;  // can be empty, for example if the package is damaged
    std::string title, version, author;
    std::string status;                      // shown to the player only if the track is damaged: the reason and a cure
    u32 modeBits = 0;                        // bits of RacedAs; 0 until the files have been checked
    bool installed = false, failed = false;  // failed: in the store, but damaged
    bool listed = false;                     // true: the last scan found the track installed and not switched off
    PackagePresentation presentation = {};   // empty for tracks that aren't installed
};

struct TrackList {
    std::vector<TrackListEntry> entries;  // sorted by title
    std::vector<u32> visible;             // indices in `entries`
    u32 selectedPosition = 0;             // index in `visible`; 0 if the filter hides the selected track
    std::string selectedId;
    std::string search;
    u32 modeMask = 0;  // bits of RacedAs: only tracks for at least one of these races are visible; 0: the races don't matter
    bool installedOnly = false;
};
inline constexpr u32 TracksOfPage = 8;
inline constexpr std::size_t LongestTrackSearch = 80;

bool TrackList_LoadCatalogue(TrackList& list, const std::string& path);
bool TrackList_ParseCatalogue(TrackList& list, Bytes file);
bool TrackList_Replace(TrackList& list, std::vector<TrackListEntry> entries);
bool TrackList_MergeStoreScan(TrackList& list, const std::vector<InstalledRevisionRecord>& records);
bool TrackList_MarkInstalled(TrackList& list, std::string_view id);

bool TrackList_SetFilter(TrackList& list, std::string_view search, u32 modeMask, bool installedOnly);
const TrackListEntry* TrackList_VisibleEntryAt(const TrackList& list, u32 position);
const TrackListEntry* TrackList_SelectedEntry(const TrackList& list);
u32 TrackList_PageCount(const TrackList& list);           // number of pages; 1 even if no track is visible
u32 TrackList_PageSize(const TrackList& list, u32 page);  // number of tracks on the page; 0 for a page past the end
std::string TrackList_PageLabel(const TrackList& list, u32 page);

enum class TrackUse { NotInstalled, NotInThisMode, Ready };
TrackUse TrackList_EntryModeState(const TrackListEntry* entry, bool lapsAlone);
