/*
 * Tests the sequence in which a helper mask comes, speaks a hint and leaves, and what it must put
 * back: the kart's state, the camera and the sound volumes. The fixture sets up a hub level with
 * one kart and one camera but no game loop, so each test asks for a hint and then moves everything
 * on with run. The sequence, the settings and the volumes are global, which is why the fixture
 * drops any unfinished hint both before and after a test.
 */
#include "game/engine/cards/progress.h"
#include "game/world/scene/mask_hint.h"

#include "ap/contract/seed.h"
#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "core/ids/pad.h"
#include "core/ids/progress.h"
#include "core/settings.h"
#include "game/engine/driver.h"
#include "game/engine/sound/sound.h"
#include "game/world/camera/camera_script.h"
#include "game/world/kart/kart_states.h"
#include "psx/disc/disc.h"
#include "tests/support/console_static.h"
#include "tests/support/fresh_game.h"
#include "tests/support/sound.h"

#include <gtest/gtest.h>

using namespace ids;

namespace {
struct MaskHint : testing::Test {
    FreshSpu silence;
    FreshLevel fresh{1, Level::DriftwoodShore, GameMode::Adventure | GameMode::Hub};
    Driver& kart;
    RaceCamera& camera = Game().cameras[0];

    MaskHint() : kart(birthKart()) {
        Disc_FindInFolder("");
        HintSequence_Abandon();
        g_settings.skipHints = false;
        camera.driver = &kart;
        camera.out = &Game().viewRecords[0];
        Globals().loadStep = LoadStep::None;
        static ModelRecord& mask = Console_Static<ModelRecord>();
        mask.id = Model::HelperMask;
        Game().modelTable[Model::HelperMask] = &mask;
        Sound_SetChannelVolume(EffectChannel, 200);
        Sound_SetChannelVolume(MusicChannel, 160);
    }
    ~MaskHint() override {
        HintSequence_Abandon();
        g_settings.skipHints = false;
        Game().level = nullptr;
    }
    static Driver& birthKart() {
        // The size of the object travels in the upper bits of the flags word. The memory is zeroed
        // afterwards, as nothing here constructs a Driver.
        Thread* const thread = Thread_Birth(u32(sizeof(Driver)) << ThreadFlag::ObjectSizeShift | ThreadFlag::LargeStack, nullptr, "player", nullptr);
        Driver& driver = *Thread_Object<Driver>(thread);
        std::memset(static_cast<void*>(&driver), 0, sizeof driver);
        Game().drivers[0] = &driver;
        return driver;
    }
    void run(int frames) {
        while (frames-- > 0) {
            CameraScript_Apply(camera, *camera.out);
            Thread_RunTree(Game().threadBuckets[Bucket::HintMask].first);
            // A mask thread that ended in this frame is removed before the sequence steps, so the
            // sequence doesn't meet a dead mask.
            Thread_DestroyDeadInBuckets();
            HintSequence_Step();
        }
    }
    int framesUntilIdle() {
        int frames = 0;
        // Gives up at 2000 frames, so a sequence that never ends fails its test instead of hanging
        // it.
        for (; !HintSequence_IsIdle() && frames < 2000; ++frames) run(1);
        return frames;
    }
};
}  // namespace

TEST_F(MaskHint, ComesSpeaksAndLeavesEverythingAsItWas) {
    Hint_RequestOnce(Hint::SavePoint);
    EXPECT_TRUE(Hint_WasHeard(Hint::SavePoint));
    EXPECT_TRUE(kart.steps[DriverSlot::EnterState]) << "the kart is held";
    Hint_Request(Hint::OpenDoor);
    EXPECT_FALSE(Hint_WasHeard(Hint::OpenDoor)) << "one at a time";

    // A speed of 50 still counts as moving and 49 as standing.
    kart.forwardSpeed = 50;
    run(100);
    EXPECT_FALSE(CameraScript_IsRunning(camera)) << "it waits for the kart to stand";
    kart.forwardSpeed = 49;
    run(40);
    EXPECT_TRUE(CameraScript_HasArrived(camera));
    ASSERT_TRUE(Game().threadBuckets[Bucket::HintMask].first);
    run(100);
    EXPECT_EQ(Sound_GetChannelVolume(EffectChannel), 0) << "only the mask is heard";
    Options_CaptureForSave();
    EXPECT_EQ(Progress_Records().options.fxVolume, 200) << "who saves now keeps what he has chosen";
    // The volume chosen here and the fade begun and ended in the middle of the hint must not upset
    // what is given back: at the end the voice is at 77 and the effects are at 200.
    Sound_ChooseVolume(VoiceChannel, 77);
    Sound_BeginFxFadeOut();
    Sound_EndFxFadeOut();

    EXPECT_LT(framesUntilIdle(), 200) << "a voice that the disc lacks holds nobody";
    EXPECT_FALSE(CameraScript_IsRunning(camera));
    EXPECT_FALSE(Game().threadBuckets[Bucket::HintMask].first);
    EXPECT_EQ(Sound_GetChannelVolume(EffectChannel), 200);
    EXPECT_EQ(Sound_GetChannelVolume(MusicChannel), 160);
    EXPECT_EQ(Sound_GetChannelVolume(VoiceChannel), 77);
    Sound_ChooseVolume(VoiceChannel, 50);
    EXPECT_EQ(Sound_GetChannelVolume(VoiceChannel), 50) << "a chosen volume takes effect immediately again";
    EXPECT_EQ(kart.steps[DriverSlot::EnterState], callback<Driver_EnterDrivingState>);
}

TEST_F(MaskHint, LastsAsLongAtSixtyFrames) {
    Hint_Request(Hint::SavePoint, true);
    const int frames = framesUntilIdle();
    fps60Mode = 1;
    // The first hint must be over by now, since a request made during another hint is dropped.
    Hint_Request(Hint::SavePoint, true);
    EXPECT_FALSE(CameraScript_IsRunning(camera)) << "the quick form leaves the camera alone";
    EXPECT_NEAR(framesUntilIdle(), 2 * frames, 8);
    fps60Mode = 0;
}

TEST_F(MaskHint, GreetsWhereNoSeedIsPlayed) {
    Game().levelFrameCount = 100;
    // A schema in the seed status stands for a seed being played and holds the greeting back. Once
    // the status is cleared, the very next step greets.
    g_seedStatus.schema = SeedStatus::NewestSchema;
    run(1);
    g_seedStatus = {};
    EXPECT_FALSE(Hint_WasHeard(Hint::Greeting));
    run(1);
    EXPECT_TRUE(Hint_WasHeard(Hint::Greeting));
}

TEST_F(MaskHint, GreetsRightAfterAnotherHint) {
    Game().levelFrameCount = 100;
    Hint_Request(Hint::SavePoint, true);
    // Stops at the first frame in which the number is another one. Had the sequence gone idle
    // between the two hints, the check below would fail.
    for (int frame = 0; frame < 2000 && Hint_Sequence().number == Hint::SavePoint; ++frame) run(1);
    EXPECT_FALSE(HintSequence_IsIdle()) << "the map shows in between";
    EXPECT_TRUE(Hint_WasHeard(Hint::Greeting));
}

TEST_F(MaskHint, StaysAwayWhenNobodyWantsIt) {
    // The setting and the pause are tried in turn, and both must leave the hint unheard. If a
    // refused request marked it, Hint_RequestOnce would never tell it again.
    g_settings.skipHints = true;
    Hint_RequestOnce(Hint::BossDoor);
    g_settings.skipHints = false;
    Game().gameMode |= GameMode::Paused;
    Hint_RequestOnce(Hint::BossDoor);
    EXPECT_TRUE(HintSequence_IsIdle());
    EXPECT_FALSE(Hint_WasHeard(Hint::BossDoor)) << "it is told later";
}

TEST_F(MaskHint, LetsThePlayerGoOnADiscWithoutMasks) {
    Game().modelTable[Model::HelperMask] = nullptr;
    Hint_RequestOnce(Hint::SavePoint);
    EXPECT_LT(framesUntilIdle(), 2000);
}
