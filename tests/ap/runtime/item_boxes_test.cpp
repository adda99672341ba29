// Tests where the item boxes of a seed stand, how they are broken, and when they appear again.
#include "ap/runtime/box_placements.h"
#include "core/ids/kart.h"
#include "core/ids/location.h"
#include "game/asks/crates.h"
#include "game/engine/driver.h"
#include "game/engine/mempack.h"
#include "tests/ap/runtime/seeded_game.h"

using namespace ids;

extern const ApFeature ApItemBoxes;

namespace {
constexpr i32 Apart = 400, Boxes = 13;  // Boxes: number that the test's seed has on each track of the disc

// A seed with boxes on the first track and a kart that is far away from them. The file of places
// must be written before the first frame, in which the boxes are put on the track.
class BoxesOfASeed : public SeededGame {
protected:
    Driver* const kart = static_cast<Driver*>(AllocMem(sizeof(Driver)));

    static void place(int boxes) {  // writes the file of box places: this many boxes, which stand in a row on the track
        // Box i stands at x = i * 400, so the first is at 400 and the thirteenth at 5200, all with
        // z = 0.
        std::string places;
        for (int i = 1; i <= boxes; ++i) places += "{\"level_id\": 0, \"pos\": [" + std::to_string(i * Apart) + ", 0, 0]}\n";
        WorkFolder::write(BoxFileName, places);
        ApBoxPlacements_Load(false);
    }
    void SetUp() override {
        std::memset(static_cast<void*>(kart), 0, sizeof(Driver));
        // The kart's position is 256 times finer than the places of the boxes. At z = 5000 it
        // breaks none while the tests shoot.
        kart->position = {0, 0, 5000 * 256};
        Game().drivers[0] = kart;
        place(Boxes);
        seat({.tracks = 18, .modes = seed::EveryMode, .boxes = 15});
        join();
        frame();
    }
    void frame() { ApItemBoxes.frame(Game()); }
    // Counts the objects in the game's own pool by their name, not what the feature believes to
    // have put there.
    static i32 standing() {
        i32 count = 0;
        for (ListNode* node = Game().pools[int(PoolId::Instance)].takenList.first; node; node = node->next)
            count += std::strcmp(reinterpret_cast<Instance*>(node)->name, "apbox") == 0;
        return count;
    }
    static bool isChecked(int spot) { return ApSession_IsLocationChecked(Loc::box(LevelTable[0].apTrack, spot)); }
    static Instance at(i32 x, i32 z) {
        Instance instance{};
        instance.matrix.t = {x, 0, z};
        return instance;
    }
};
}  // namespace

TEST_F(BoxesOfASeed, BreakByMissilesBlastsAndKartsOfThePlayerAlone) {
    ASSERT_EQ(standing(), Boxes);
    Driver rival{};
    // The path from 5600 to 0 runs through the whole row, but it belongs to the rival.
    EXPECT_FALSE(ApBox_CollectOnSegment(Game(), at((Boxes + 1) * Apart, 0), &rival, {0, 0, 0}));
    EXPECT_FALSE(ApBox_CollectOnSegment(Game(), at(7 * Apart, 200), kart, {0, 0, 200})) << "it passes by";
    // The path runs from x = 100 to 700. Both ends are 300 away from the box at 400, so only a
    // test of the whole segment finds it.
    EXPECT_TRUE(ApBox_CollectOnSegment(Game(), at(Apart + 300, 50), kart, {Apart - 300, 0, 50})) << "between two frames";
    EXPECT_TRUE(isChecked(1));
    EXPECT_EQ(standing(), Boxes - 1) << "a missile breaks one";

    // The centre is x = 1000 and the radius 210, which reaches the boxes at 800 and 1200, each 200
    // away.
    ApBox_CollectInRadius(Game(), at(5 * Apart / 2, 0), kart, 210);
    EXPECT_TRUE(isChecked(2) && isChecked(3));
    EXPECT_EQ(standing(), Boxes - 3) << "a blast breaks all that it reaches";

    // Box 4 stands at 1600, so the kart is 60 beside it in both directions, about 85 away.
    kart->position = {(4 * Apart + 60) * 256, 0, 60 * 256};
    frame();
    EXPECT_TRUE(isChecked(4));
    EXPECT_EQ(standing(), Boxes - 4);
}

TEST_F(BoxesOfASeed, OnlyTheOthersStandAgain) {
    ApBox_CollectInRadius(Game(), at(Apart, 0), kart, 100);
    Pools_ResetAll(Game());  // drops all objects of the level, as a restart does
    // The pools have dropped the boxes without telling the feature. This call makes it forget
    // them, so that the next frame puts up all but the one already checked.
    ApItemBoxes.raceLeft(Game());
    frame();
    EXPECT_EQ(standing(), Boxes - 1);
    ApItemBoxes.stateRestored(Game());
    EXPECT_EQ(standing(), 0) << "those of the saved game";
    frame();
    EXPECT_EQ(standing(), Boxes - 1);
    Game().gameMode |= GameMode::Arcade;
    frame();
    EXPECT_EQ(standing(), 0) << "no race of the seed";
}

TEST_F(BoxesOfASeed, StandAtTheFirstPlacesOfALongerFileAndNowhereWithTooFew) {
    // The seed has 13 boxes here. With 12 places none is put up at all, instead of a part of them,
    // and with 22 only the first 13 are used.
    for (const int boxes : {Boxes - 1, 6}) {
        place(boxes);
        frame();
        EXPECT_EQ(standing(), 0) << boxes;
    }
    for (const int boxes : {Boxes, Boxes + 2, Boxes + 9}) {
        place(boxes);
        frame();
        EXPECT_EQ(standing(), Boxes) << boxes;
    }
}

TEST(BoxAuthoring, KeepsAFileThatCanNotBeRead) {
    const WorkFolder folder;
    // One byte more than 4 MiB.
    const std::string work((4 << 20) + 1, ' ');  // longer than the reader allows
    WorkFolder::write(BoxAuthoringFileName, work);
    ApBoxPlacements_Load(true);
    EXPECT_FALSE(BoxPlacements_Get().isExternal);
    // The first write must move the unreadable file aside under another name. The second replaces
    // the file just written and must leave no further copy, so two files remain.
    for (int i = 0; i < 2; ++i) {
        BoxPlacements_Set({{0, {1, 2, 3}, 4}});
        EXPECT_TRUE(ApBoxPlacements_WriteAuthoring());
        int kept = 0, files = 0;
        for (const auto& entry : std::filesystem::directory_iterator(".")) {
            if (!entry.path().filename().string().starts_with(BoxAuthoringFileName)) continue;
            ++files;
            kept += WorkFolder::read(entry.path()) == work;
        }
        EXPECT_EQ(kept, 1);
        EXPECT_EQ(files, 2) << "only the damaged file is moved aside, not the new one";
    }
    ApBoxPlacements_Load(true);
    EXPECT_EQ(BoxPlacements_Get().all.size(), 1u);
    // Leaves the authoring file, so that later tests find the usual places.
    ApBoxPlacements_Load(false);
}
