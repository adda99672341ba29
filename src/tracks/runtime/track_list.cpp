/*
 * Builds and queries the list of tracks that the menus show. A catalogue file or a store scan
 * yields a complete new set of entries, which `TrackList_Replace` checks, sorts and swaps in, so a
 * refused set leaves the old list as it was. The filter then produces `visible`, a list of indices
 * on which pages and positions are based. The selection is remembered by id, because positions
 * change with every sort or filter.
 */
#include "tracks/runtime/track_list.h"

#include "core/files.h"
#include "core/refusal.h"
#include "core/text.h"
#include "tracks/refused_file.h"
#include "tracks/store/mods_off.h"

#include <algorithm>
#include <cstring>
#include <set>
#include <tuple>

static constexpr std::size_t MostListed = 1024, MostCatalogueBytes = 1 << 20;
static constexpr std::size_t LongestTitle = 640, LongestVersion = 64, LongestAuthor = 80, LongestStatus = 256;

static constexpr const char* CatalogueOnly = "Catalogue only: local verification and mode review required";
static constexpr const char* Installed = "Installed exact revision; gameplay certification and launch integration pending";
static constexpr const char* Damaged = "Installed revision failed verification";
static constexpr const char* Gone = "Installed revision absent at last store scan";

static bool passes(const TrackList& list, const TrackListEntry& entry) {
    if (list.installedOnly && !entry.listed) return false;
    // One shared bit is enough: a mask of 3 lets through a track with bits 2. A track with no bits
    // fails any mask other than 0.
    if (list.modeMask && !(list.modeMask & entry.modeBits)) return false;
    if (list.search.empty()) return true;
    const auto holds = [&](const std::string& text) { return Str_ContainsNoCase(text, list.search); };
    return holds(entry.title) || holds(entry.author) || holds(entry.presentation.game) || holds(entry.version);
}

// Must run after every change to the entries or the filter, as `visible` holds plain indices that
// would otherwise point to wrong or absent entries.
static void rebuild(TrackList& list) {
    list.visible.clear();
    list.selectedPosition = 0;
    for (u32 i = 0; i < list.entries.size(); ++i) {
        if (!passes(list, list.entries[i])) continue;
        if (list.entries[i].id == list.selectedId) list.selectedPosition = u32(list.visible.size());
        list.visible.push_back(i);
    }
}

bool TrackList_SetFilter(TrackList& list, std::string_view search, u32 modeMask, bool installedOnly) {
    // An overlong search is refused before anything is stored, so the previous filter stays in
    // force.
    if (search.size() > LongestTrackSearch) return false;
    list.search = search;
    list.modeMask = modeMask;
    list.installedOnly = installedOnly;
    rebuild(list);
    return true;
}

static bool isValid(const TrackListEntry& entry) {
    // Title and version must not be empty, while author and status may be. `TrackList_PageLabel`
    // relies on this when it takes a title's first character.
    const auto fits = [](const std::string& text, std::size_t most) { return !text.empty() && text.size() <= most; };
    return Hex64_IsLowerDigest(entry.id) && fits(entry.title, LongestTitle) && fits(entry.version, LongestVersion) && entry.author.size() <= LongestAuthor &&
           entry.status.size() <= LongestStatus;
}

bool TrackList_Replace(TrackList& list, std::vector<TrackListEntry> entries) {
    // The views point into the strings of `entries`, so the set must not be consulted once the
    // sort below moves them.
    std::set<std::string_view> ids;
    for (const TrackListEntry& entry : entries)
        if (!isValid(entry) || !ids.insert(entry.id).second) return false;
    // Upper and lower case sort together. Ids are unique, so as the last key they give tracks with
    // equal titles and versions a fixed order.
    std::ranges::sort(entries, {}, [](const TrackListEntry& entry) { return std::tuple(Str_Lower(entry.title), entry.version, entry.id); });
    list.entries = std::move(entries);
    rebuild(list);
    // Picks the first visible track if nothing was ever selected. An id that is hidden or gone is
    // kept, so the selection returns with its track.
    if (const TrackListEntry* const selected = TrackList_SelectedEntry(list); selected && list.selectedId.empty()) list.selectedId = selected->id;
    return true;
}

// File format: "VEKLB001", the number of tracks (u32), then each track's pin, title, version and author, with their lengths (u32).
bool TrackList_ParseCatalogue(TrackList& list, Bytes file) {
    static constexpr char Magic[] = "VEKLB001";
    static constexpr const char* Sentence = "damaged catalogue";
    return Refusal_Catch(nullptr, [&] {
        // Leaves out the terminating zero, so reading starts after the 8 characters of the mark.
        std::size_t at = sizeof Magic - 1;
        const auto number = [&] {
            u32 value;
            // `at` never passes the end, because it moves only after a check like this one; the
            // size check before the first call covers the start.
            Refuse_If(file.size() - at < sizeof value, Sentence);
            std::memcpy(&value, file.data() + at, sizeof value);
            at += sizeof value;
            return value;
        };
        const auto text = [&](std::size_t longest) {
            const u32 length = number();
            Refuse_If(length > longest || length > file.size() - at, Sentence);
            const std::string value(reinterpret_cast<const char*>(file.data()) + at, length);
            Refuse_If(std::ranges::any_of(value, [](char c) { return c < ' ' || c == 127; }), Sentence);
            at += length;
            return value;
        };
        Refuse_If(file.size() > MostCatalogueBytes || file.size() < at || std::memcmp(file.data(), Magic, at) != 0, Sentence);
        // The count is capped before memory is reserved: a damaged file that claims 4 billion
        // tracks makes 1025 entries and is then refused. Exactly 1024 are accepted.
        std::vector<TrackListEntry> entries(std::min<std::size_t>(number(), MostListed + 1));
        Refuse_If(entries.size() > MostListed, Sentence);
        for (TrackListEntry& entry : entries) {
            entry.id = text(64);
            entry.title = text(LongestTitle);
            entry.version = text(LongestVersion);
            entry.author = text(LongestAuthor);
            entry.status = CatalogueOnly;
        }
        // Bytes left after the last track also make the file invalid.
        return at == file.size() && TrackList_Replace(list, std::move(entries));
    });
}

bool TrackList_LoadCatalogue(TrackList& list, const std::string& path) {
    const auto file = File_ReadWhole(path, MostCatalogueBytes);
    return file && TrackList_ParseCatalogue(list, *file);
}

// Expects the flags to have been cleared by `TrackList_MergeStoreScan`. A damaged package
// therefore ends up failed but not installed, and keeps the title from the list if its manifest
// has none.
static void describe(TrackListEntry& entry, const InstalledRevisionRecord& record) {
    if (!record.verified) {
        entry.failed = true;
        const RefusedFile damaged("assets/tracks/packages/" + record.pin, record.verifyError.empty() ? Damaged : record.verifyError,
                                  "Remove it and install it anew");
        damaged.log();
        // Texts are cut to the limits of `isValid`, since a single overlong one would make
        // `TrackList_Replace` refuse the whole scan.
        entry.status = Utf8_Cut(damaged.why(), LongestStatus);
        if (!record.manifest.title.empty()) entry.title = Utf8_Cut(record.manifest.title, LongestTitle);
        return;
    }
    entry.uuid = record.manifest.uuid;
    entry.title = Utf8_Cut(record.title(), LongestTitle);
    entry.version = record.manifest.version;
    if (!record.author.empty()) entry.author = Utf8_Cut(record.author, LongestAuthor);
    entry.status = Installed;
    entry.installed = true;
    // A track that is switched off stays installed but isn't listed, so the `installedOnly` filter
    // hides it.
    entry.listed = !ModsOff_Contains(ModKind::Tracks, record.manifest.uuid);
    entry.modeBits = (record.raceReady ? RacedAs::Race : 0) | (record.lapReady ? RacedAs::Laps : 0);
    entry.presentation = record;
}

bool TrackList_MergeStoreScan(TrackList& list, const std::vector<InstalledRevisionRecord>& records) {
    // Works on a copy, so that a failure halfway leaves the list unchanged.
    std::vector<TrackListEntry> entries = list.entries;
    std::set<std::string_view> pins;
    for (TrackListEntry& entry : entries) {
        // Assumes that the track is gone until a record below says otherwise. Its entry stays in
        // the list without modes.
        if (entry.installed) entry.status = Gone;
        entry.installed = entry.failed = entry.listed = false;
        entry.modeBits = 0;
        entry.presentation = {};
    }
    for (const InstalledRevisionRecord& record : records) {
        // Two records with one pin, or a verified package whose manifest names another pin, reject
        // the whole scan.
        if (!pins.insert(record.pin).second || (record.verified && record.manifest.pin != record.pin)) return false;
        auto entry = std::ranges::find(entries, record.pin, &TrackListEntry::id);
        if (entry == entries.end())
            entry = entries.insert(entry, {record.pin, "", record.pin.substr(0, 8) + " Unavailable package revision", "unknown", "", ""});
        describe(*entry, record);
    }
    return TrackList_Replace(list, std::move(entries));
}

// Bridges the time until the next scan. The modes are cleared and `listed` isn't set, so filters
// by mode still hide the track. False means that the id isn't in the list.
bool TrackList_MarkInstalled(TrackList& list, std::string_view id) {
    const auto entry = std::ranges::find(list.entries, id, &TrackListEntry::id);
    if (entry == list.entries.end()) return false;
    entry->installed = true;
    entry->failed = false;
    entry->modeBits = 0;
    entry->status = Installed;
    rebuild(list);
    return true;
}

// The pointer leads into `entries` and is valid until these are replaced.
const TrackListEntry* TrackList_VisibleEntryAt(const TrackList& list, u32 position) {
    return position < list.visible.size() ? &list.entries[list.visible[position]] : nullptr;
}
// If the filter hides the selected track, this is the first visible one instead; null if none is
// visible.
const TrackListEntry* TrackList_SelectedEntry(const TrackList& list) { return TrackList_VisibleEntryAt(list, list.selectedPosition); }

// Rounds up: 17 tracks give 24 / 8 = 3 pages.
u32 TrackList_PageCount(const TrackList& list) { return std::max(u32(list.visible.size() + TracksOfPage - 1) / TracksOfPage, 1u); }
u32 TrackList_PageSize(const TrackList& list, u32 page) {
    const u32 count = u32(list.visible.size());
    // The page test keeps the subtraction from wrapping. Of 17 tracks, page 2 holds min(17 - 16,
    // 8) = 1.
    return page < TrackList_PageCount(list) ? std::min(count - page * TracksOfPage, TracksOfPage) : 0;
}

// Relies on the sort by title: the first and last track of the page span its letters. Titles from
// "Alpine" to "canyon" give "A-C", and a first character outside A to Z counts as "#".
std::string TrackList_PageLabel(const TrackList& list, u32 page) {
    const u32 size = TrackList_PageSize(list, page), first = page * TracksOfPage;
    if (!size) return "Custom";
    const auto letterOf = [&](u32 position) {
        const char c = TrackList_VisibleEntryAt(list, position)->title.front();
        const char capital = c >= 'a' && c <= 'z' ? char(c - 'a' + 'A') : c;
        return std::string(1, capital >= 'A' && capital <= 'Z' ? capital : '#');
    };
    const std::string from = letterOf(first), to = letterOf(first + size - 1);
    return from == to ? from : from + "-" + to;
}

TrackUse TrackList_EntryModeState(const TrackListEntry* entry, bool lapsAlone) {
    if (!entry || !entry->installed) return TrackUse::NotInstalled;
    // Answers from `presentation`, not from `modeBits`, so a track marked as installed has to wait
    // for a scan to bring its readiness up to date.
    return (lapsAlone ? entry->presentation.lapReady : entry->presentation.raceReady) ? TrackUse::Ready : TrackUse::NotInThisMode;
}
