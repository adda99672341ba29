// Custom racers in their folder: an update is there whole, or the old copy is.
#include "core/refusal.h"
#include "tests/support/made_racer.h"
#include "tests/support/mounts.h"
#include "tests/support/work_folder.h"

#include <gtest/gtest.h>

namespace {
std::string foldersOfRosa() {
    std::string names;
    for (const InstalledRacer& racer : RacerStore_Scan("racers", 8)) names += racer.folder + ' ';
    return names;
}

long entries() { return std::distance(std::filesystem::directory_iterator("racers"), {}); }
}  // namespace

TEST(RacerStore, TheOldCopyStaysUntilTheNewOneIsInPlace) {
    const WorkFolder folder;
    const MadeRacer racer;
    RacerStore_Install("racers", "rosa", racer.files);
    {
        const TestMount held = TestMount::unmovable("racers/rosa");
        if (!held) GTEST_SKIP() << "nothing can be mounted here";
        EXPECT_THROW(RacerStore_Install("racers", "other", racer.files), Refusal);
        EXPECT_THROW(RacerStore_Install("racers", "rosa", racer.files), Refusal);
        EXPECT_EQ(foldersOfRosa(), "rosa ");
    }
    std::filesystem::rename("racers/rosa", "racers/.rosa.old");  // as an update leaves it that is killed halfway
    EXPECT_EQ(foldersOfRosa(), ".rosa.old ");
    for (const std::string name : {"rosa", "other"}) {
        RacerStore_Install("racers", name, racer.files);
        EXPECT_EQ(foldersOfRosa(), name + ' ');
        EXPECT_EQ(entries(), 1) << "nothing of the older one is left";
    }
}
