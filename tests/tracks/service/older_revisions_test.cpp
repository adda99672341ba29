// Tests the removal of a track's older revisions, and the versions that packages get from the names of revisions.
#include "tests/support/made_tracks.h"
#include "tests/support/places.h"
#include "tracks/service/older_revisions.h"
#include "tracks/store/package_draft.h"
#include "tracks/store/package_store.h"
#include "tracks/store/room_pins.h"

#include <filesystem>
#include <gtest/gtest.h>

static const std::string Uuid = "12345678-9abc-4def-8123-456789abcdef", UuidElsewhere = "22345678-9abc-4def-8123-456789abcdef";

// Packs a made track under version "1.<number>". Another number gives other files, while the same
// number with another UUID gives the same files in a different package.
static PackageHolder revision(int number, const std::string& uuid = Uuid) {
    const PeerTrack files = MadeTrack_AtTheService(number);
    return PackageDraft(files.lev, "track.lev", files.vrm, "track.vrm").build(uuid, "1." + std::to_string(number), "Oak Loop");
}

TEST(OlderRevisions, GoUnlessARoomNeedsThem) {
    const ScratchFolder assets;
    // old and fromElsewhere hold the same level under two UUIDs, as when a track came once from
    // the service and once from another source. Both are to go when fresh arrives.
    const PackageHolder old = revision(0), fromElsewhere = revision(0, UuidElsewhere), ofRoom = revision(1), fresh = revision(2);
    for (const PackageHolder& package : {old, fromElsewhere, ofRoom, fresh}) PackageStore_StageIntoInbox(*package, assets.path());
    // two rooms: one needs the revision `ofRoom`, the other needs a level that isn't installed
    for (const std::string& level : {ofRoom->report.levSha256, std::string(64, 'a')}) RoomPins_Add(assets.path(), {level});
    // The pin names the package to keep, and the UUIDs say which packages count as the same track.
    // Of the four, two are removed: fresh is the kept one and ofRoom is held by a room.
    EXPECT_EQ(OlderRevisions_Remove(assets.path(), fresh->manifest.pin, {Uuid, UuidElsewhere}), 2);
    const auto isThere = [&](const PackageHolder& package) {
        return std::filesystem::exists(PackageStore_PackageFolder(assets.path(), package->manifest.pin));
    };
    EXPECT_FALSE(isThere(old));
    EXPECT_FALSE(isThere(fromElsewhere));
    EXPECT_TRUE(isThere(ofRoom));
    EXPECT_TRUE(isThere(fresh));
}

TEST(PackageVersion, ComesFromAnyRevision) {
    // A valid version stays as it is, and a plain number is filled up with zeros. Any other text
    // goes behind "0.0.0+" with its odd characters turned into dashes. "01.2" belongs there too,
    // because semantic versions allow no leading zero.
    const std::pair<const char*, const char*> cases[] = {{"1.0.2", "1.0.2"}, {"1.0.2-rc.1+b", "1.0.2-rc.1+b"}, {"v2", "2.0.0"},
                                                         {"1.2", "1.2.0"},   {"final_cut", "0.0.0+final-cut"}, {"01.2", "0.0.0+01-2"}};
    for (const auto& [revision, version] : cases) EXPECT_EQ(CustomPackage_VersionOf(revision), version);
}
