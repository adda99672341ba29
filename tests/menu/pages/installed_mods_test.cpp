/*
 * Checks what the mods pages make of installed tracks: which version counts as an update, what a
 * check of the files reports, and whether a track can be removed while the list still names its
 * old version. The tests write straight into the library's global list, which the fixture puts
 * back afterwards. Work on files runs in jobs, so the tests wait for these before they judge the
 * result.
 */
#include "menu/pages/installed_mods.h"

#include "core/files.h"
#include "core/ids/pad.h"
#include "core/job_watch.h"
#include "menu/page.h"
#include "menu/pages/mods_page.h"
#include "menu/pages/mods_tabs.h"
#include "psx/disc/assets.h"
#include "tests/support/page_presses.h"
#include "tests/support/paper.h"
#include "tests/support/wait.h"
#include "tests/support/work_folder.h"
#include "tests/tracks/store/test_package.h"
#include "tracks/service/service_download.h"
#include "tracks/store/custom_package.h"
#include "tracks/store/package_store.h"

#include <gtest/gtest.h>

using InstalledMods::Presence;

namespace {
class InstalledModsTest : public testing::Test {
protected:
    InstalledModsTest() {
        Paths_SetFolderTrimmed(".");
        TrackLibrary_List().entries.clear();
    }
    ~InstalledModsTest() override { TrackLibrary_List().entries = before; }

    // Replaces the whole list, so exactly one version is installed after each call. `levId` stands
    // for the version, and the track number 5 is the one that `revision` uses.
    static void install(const std::string& uuid, i32 levId) {
        TrackListEntry track;
        track.uuid = uuid;
        track.installed = true;
        track.presentation.dedavTrackId = 5;
        track.presentation.levMediaId = levId;
        TrackLibrary_List().entries = {track};
    }
    static CustomDedavRevision revision(i32 levId, bool isCurrent) {
        CustomDedavRevision row;
        row.trackId = 5;
        row.lev.id = levId;
        row.isCurrent = isCurrent;
        row.packageUuid = Joined;
        return row;
    }
    // The track's id in the repository; the track service has the same track as number 5.
    static constexpr const char* Joined = "22345678-9abc-4def-8123-456789abcdef";
    // Members are set up before the constructor's body runs, so this copy is taken before the list
    // is cleared there.
    const std::vector<TrackListEntry> before = TrackLibrary_List().entries;
    const WorkFolder gameFolder;
};
}  // namespace

TEST_F(InstalledModsTest, OnlyTheCurrentVersionIsAnUpdate) {
    TrackCatalogue catalogue = {revision(2, true), revision(1, false), revision(0, false)};
    const auto presences = [&] {
        std::vector<Presence> found;
        for (const CustomDedavRevision& row : catalogue) found.push_back(InstalledMods::presenceOf(row, catalogue));
        return found;
    };
    using enum Presence;
    EXPECT_EQ(presences(), (std::vector{None, None, None}));
    for (const std::string& uuid : {TrackPage_PackageUuid(5), std::string(Joined)}) {  // the track service's id and the repository's must give the same result
        // With version 1 installed, the row of version 2 says `Older`, as what the player has is
        // older than it. Row 1 is `Same`, and row 0 gets `None` because going back is no update.
        install(uuid, 1);
        EXPECT_EQ(presences(), (std::vector{Older, Same, None}));
        install(uuid, 2);
        EXPECT_EQ(presences(), (std::vector{Same, None, None}));
    }
    // Version 2 is installed here, so row 1 must not be offered even though it is marked as
    // current.
    catalogue[1].isCurrent = true;  // as if the track service and the repository each had a current version
    EXPECT_EQ(presences(), (std::vector{Same, None, None}));
}

TEST_F(InstalledModsTest, ACheckOfTheFilesEndsWithItsResult) {
    Paper paper;
    ModsPage_OpenAlone([] {});
    // Draws one frame without a button on a cleared paper, so text from an earlier frame can't
    // match. The paper's text has no spaces, which is why the expected words are run together.
    const auto shows = [&](const char* text) {
        paper.clear();
        pressOnPage({0});
        return paper.text().find(text) != std::string::npos;
    };
    InstalledMods::checkFiles();
    EXPECT_TRUE(shows("Checkinginstalledfiles"));
    EXPECT_TRUE(Wait_Until([&] { return shows("Checked:allfilesareright"); }));
    // A single byte is no valid track, so the second check has to end with the other result.
    WorkFolder::write("assets/tracks/inbox/track.lev", "x");
    InstalledMods::checkFiles();
    EXPECT_TRUE(Wait_Until([&] { return shows("Checked:themarkedfilesarewrong"); }));
    Pages_Leave();
}

TEST_F(InstalledModsTest, ATrackCanBeRemovedRightAfterItsUpdate) {
    const Paper paper;
    const TestPackage track;
    const std::string store = PackageStore_Folder(Assets_GetDir()), folder = track.writeTo(store);
    install(track.uuid, 2);
    // The entry gets the id of the package that was just written, so it has a folder on the disk.
    // The older entry below shares its uuid but has no folder, and that must not stop the removal.
    TrackLibrary_List().entries[0].id = track.pin();
    TrackListEntry old = TrackLibrary_List().entries[0];
    old.id = std::string(64, 'a');  // the update has already removed this version, but the list wasn't read anew yet
    TrackLibrary_List().entries.push_back(old);
    // The entry is taken from the list only after `push_back`, which may move the entries and
    // would leave an earlier reference dangling.
    InstalledMods::openOptions(TrackLibrary_List().entries[0]);
    // Down goes to the removal, the first Cross chooses it and the second confirms it.
    for (const u32 press : {ids::PadBit::Down, ids::PadBit::Cross, ids::PadBit::Cross}) ModsPopup::frame(press);
    // The folder is deleted by a job, so looking for it any earlier could still find it.
    EXPECT_TRUE(Wait_Until(Jobs_AreQuiet));
    EXPECT_FALSE(Dir_Exists(folder));
    ModsPopup::close();
    // With the list emptied, the library is pumped until it has nothing more to do, so that no job
    // runs on into the next test.
    TrackLibrary_List().entries.clear();
    InstalledMods::pump();  // takes the result, which would hold up the next removal
    while (TrackLibrary_Pump(false)) CustomPackage_AwaitJobs();
}
