/*
 * Checks the list of custom tracks, which joins a catalogue read from bytes with the records of a
 * store scan. Parsing and merging fill the entries, TrackList_SetFilter chooses the visible ones,
 * and the functions for titles, pages and selection work on those. Input that is refused has to
 * leave the list unchanged. The pin tells tracks apart, so the helpers give different pins to
 * records that are to count as different tracks.
 */
#include "tests/support/work_folder.h"
#include "tracks/runtime/track_list.h"
#include "tracks/store/mods_off.h"

#include <gtest/gtest.h>

namespace {
std::string pin(char digit) { return std::string(64, digit); }

// With `race` false the track is still fit for laps, so it can be used in one mode and not in the
// other.
InstalledRevisionRecord installed(char digit, const std::string& title, bool race = true) {
    InstalledRevisionRecord record;
    record.pin = record.manifest.pin = pin(digit);
    record.verified = record.lapReady = true;
    record.raceReady = race;
    record.manifest.title = title;
    record.manifest.version = "1.0.0";
    return record;
}

std::vector<std::string> titlesOf(const TrackList& list) {
    std::vector<std::string> titles;
    // The loop ends at the null that is returned for a position after the last visible entry.
    for (u32 i = 0; const TrackListEntry* const entry = TrackList_VisibleEntryAt(list, i); ++i) titles.push_back(entry->title);
    return titles;
}
using Titles = std::vector<std::string>;

// texts: pin, title, version and author of each track
std::string catalogue(std::vector<std::string> texts, u32 count) {
    // The format is eight fixed characters, the number of tracks, then each text after its own
    // length. `count` is separate from the texts, so that a test can make the two disagree.
    std::string file = "VEKLB001";
    const auto add = [&](u32 number) { file.append(reinterpret_cast<const char*>(&number), 4); };
    add(count);
    for (const std::string& text : texts) {
        add(u32(text.size()));
        file += text;
    }
    return file;
}
}  // namespace

TEST(TrackLibrary, ShowsWhatTheStoreHas) {
    TrackList list;
    ASSERT_TRUE(TrackList_ParseCatalogue(list, Bytes_Of(catalogue({pin('a'), "Old Mill", "2", "Ida"}, 1))));
    ASSERT_TRUE(TrackList_MergeStoreScan(list, {installed('b', "zebra bay"), installed('c', "Alpine", false)}));
    // Sorted by title, wherever an entry comes from: "Alpine" was added last and is first.
    EXPECT_EQ(titlesOf(list), (Titles{"Alpine", "Old Mill", "zebra bay"}));
    // The last argument asks about laps when true and about a race when false. "Alpine" was made
    // with `race` false, so only the first answer is a refusal.
    EXPECT_EQ(TrackList_EntryModeState(TrackList_VisibleEntryAt(list, 0), false), TrackUse::NotInThisMode);
    EXPECT_EQ(TrackList_EntryModeState(TrackList_VisibleEntryAt(list, 0), true), TrackUse::Ready);
    EXPECT_EQ(TrackList_EntryModeState(TrackList_VisibleEntryAt(list, 1), true), TrackUse::NotInstalled);

    ASSERT_TRUE(TrackList_SetFilter(list, "", 0, true));
    EXPECT_EQ(titlesOf(list), (Titles{"Alpine", "zebra bay"}));
    // Upper and lower case are the same to the filter: "BAY" finds "zebra bay".
    ASSERT_TRUE(TrackList_SetFilter(list, "BAY", 0, true));
    EXPECT_EQ(titlesOf(list), Titles{"zebra bay"});
    ASSERT_TRUE(TrackList_SetFilter(list, "", RacedAs::Race, false));
    EXPECT_EQ(titlesOf(list), Titles{"zebra bay"});
    EXPECT_FALSE(TrackList_SetFilter(list, std::string(81, 'x'), 0, false));

    ASSERT_TRUE(TrackList_MergeStoreScan(list, {}));  // as if all packages were removed
    TrackList_SetFilter(list, "", 0, false);
    // An entry stays in the list after its package is gone, with this status. Only the filter for
    // installed tracks hides it.
    EXPECT_EQ(TrackList_VisibleEntryAt(list, 0)->status, "Installed revision absent at last store scan");
    TrackList_SetFilter(list, "", 0, true);
    EXPECT_EQ(titlesOf(list), Titles{}) << "nothing is installed any more";
}

TEST(TrackLibrary, ListsNoTrackThatIsSwitchedOff) {
    const WorkFolder folder;
    TrackList list;
    InstalledRevisionRecord track = installed('a', "Alpine");
    track.manifest.uuid = "22345678-9abc-4def-8123-456789abcdef";
    // The switch goes by the uuid and not by the pin.
    ModsOff_Set(ModKind::Tracks, track.manifest.uuid, true);
    ASSERT_TRUE(TrackList_MergeStoreScan(list, {track}));
    // Looks at the entries themselves: the track is still there and is only marked as not listed.
    EXPECT_FALSE(list.entries[0].listed);
    ModsOff_Set(ModKind::Tracks, track.manifest.uuid, false);
}

TEST(TrackLibrary, OneOddPackageDoesNotStopIt) {
    TrackList list;
    InstalledRevisionRecord longAuthor = installed('a', "Alpine"), damaged, named;
    // The two bytes of the character after the 79 letters are numbers 80 and 81. A plain cut after
    // 80 bytes would split it, so the whole character has to go.
    longAuthor.author = std::string(79, 'x') + "\xC3\xBC" + std::string(40, 'y');
    // Without a readable manifest there is no title, so one is made from the first eight
    // characters of the pin.
    damaged.pin = pin('d');
    named.pin = pin('e');
    named.manifest.title = "Zebra Bay";  // the manifest is readable, but another file is damaged
    ASSERT_TRUE(TrackList_MergeStoreScan(list, {longAuthor, damaged, named}));
    EXPECT_EQ(titlesOf(list), (Titles{"Alpine", "dddddddd Unavailable package revision", "Zebra Bay"}));
    EXPECT_EQ(list.entries[0].author, std::string(79, 'x')) << "cut between two characters";
    EXPECT_EQ(list.entries[1].status, "Installed revision failed verification. Remove it and install it anew");

    std::vector<InstalledRevisionRecord> many(1100, installed('a', "Alpine"));
    // Each record needs its own pin, since a scan with the same pin twice is refused. The digest
    // of the index gives one of the right length.
    for (std::size_t i = 0; i < many.size(); ++i) many[i].pin = many[i].manifest.pin = Sha256_Hex(Bytes_Of(std::to_string(i)));
    EXPECT_TRUE(TrackList_MergeStoreScan(list, many));
}

TEST(TrackLibrary, RefusalsLeaveTheListAsItWas) {
    TrackList list;
    ASSERT_TRUE(TrackList_MergeStoreScan(list, {installed('a', "Alpine")}));
    const std::string good = catalogue({pin('b'), "Bay", "1", ""}, 1);
    // Each file has one flaw. Eleven bytes end within the count, which takes bytes 9 to 12. The
    // others lack a byte, have one too many, or hold a pin in capitals, a line break in a title,
    // the same pin twice, or a count without any texts.
    const std::string files[] = {"",
                                 good.substr(0, 11),
                                 good.substr(0, good.size() - 1),
                                 good + "x",
                                 catalogue({pin('B'), "Bay", "1", ""}, 1),
                                 catalogue({pin('b'), "Bay\n", "1", ""}, 1),
                                 catalogue({pin('b'), "Bay", "1", "", pin('b'), "Bay", "1", ""}, 2),
                                 catalogue({}, 0xFFFFFFFF)};
    for (const std::string& file : files) EXPECT_FALSE(TrackList_ParseCatalogue(list, Bytes_Of(file))) << file.size();
    EXPECT_FALSE(TrackList_MergeStoreScan(list, {installed('b', "Bay"), installed('b', "Bay")}));
    EXPECT_EQ(titlesOf(list), Titles{"Alpine"});
    // A catalogue of no tracks is valid, unlike an empty file. It replaces the list, so "Alpine"
    // goes too.
    EXPECT_TRUE(TrackList_ParseCatalogue(list, Bytes_Of(catalogue({}, 0))));
    EXPECT_EQ(titlesOf(list), Titles{});
}

TEST(TrackLibrary, PagesAndSelection) {
    TrackList list;
    std::vector<InstalledRevisionRecord> records;
    for (int i = 0; i < 17; ++i) {
        records.push_back(installed('a', std::string(1, char('a' + i)) + " track"));
        records.back().pin[0] = records.back().manifest.pin[0] = "0123456789abcdef"[i % 16];
        // The first character repeats after 16 tracks, so the second one keeps the pins apart:
        // track 0 begins with "0a" and track 16 with "0b".
        records.back().pin[1] = records.back().manifest.pin[1] = i < 16 ? 'a' : 'b';
    }
    EXPECT_EQ(TrackList_PageLabel(list, 0), "Custom");
    ASSERT_TRUE(TrackList_MergeStoreScan(list, records));
    // Eight tracks to a page: 17 = 8 + 8 + 1. Pages count from 0, so page 3 does not exist and has
    // the size 0.
    EXPECT_EQ(TrackList_PageCount(list), 3u);
    EXPECT_EQ(TrackList_PageSize(list, 2), 1u);
    EXPECT_EQ(TrackList_PageSize(list, 3), 0u);
    // Made from the initials of the first and last track on the page, or from one letter if it
    // holds a single track.
    EXPECT_EQ(TrackList_PageLabel(list, 0), "A-H");
    EXPECT_EQ(TrackList_PageLabel(list, 2), "Q");
    // The selection is kept as an id, and its position is worked out anew for each filter. The
    // same track is at 16 in the full list and at 0 when only "q" is shown.
    list.selectedId = TrackList_VisibleEntryAt(list, 16)->id;
    TrackList_SetFilter(list, "", 0, false);
    EXPECT_EQ(TrackList_SelectedEntry(list)->title, "q track");
    TrackList_SetFilter(list, "q", 0, false);
    EXPECT_EQ(list.selectedPosition, 0u);
    TrackList_SetFilter(list, "", 0, false);
    EXPECT_EQ(TrackList_SelectedEntry(list)->title, "q track") << "a filter does not lose it";
}
