/*
 * Tests the game's scripted scenes: the podium in the hub, the intro, the credits and an object
 * that follows a path. Most tests choose a prize or a mode, call begin to leave the old level and
 * start the next, and then step the threads with run. The results are read from shared game state:
 * pendingModeArg holds the level asked for next, gameMode2 what is still frozen or awarded, and
 * the thread names tell who is on stage. Models are missing unless a test registers them, and the
 * scenes must cope with that.
 */
#include "game/engine/cards/progress.h"
#include "game/engine/controller.h"
#include "game/world/scene/scene.h"

#include "core/ids/archive.h"
#include "core/ids/character.h"
#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "core/ids/level.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "core/ids/pad.h"
#include "core/ids/progress.h"
#include "core/ids/sound.h"
#include "core/settings.h"
#include "game/engine/driver.h"
#include "game/engine/mempack.h"
#include "game/engine/sound/sound.h"
#include "game/engine/sound/sound_state.h"
#include "game/level_start.h"
#include "game/world/hazards/level_objects.h"
#include "game/world/scene/credits.h"
#include "game/world/scene/podium.h"
#include "tests/support/console_static.h"
#include "tests/support/paper.h"
#include "tests/support/sound.h"
#include "tests/support/test_level.h"
#include "tests/support/thread_name.h"

#include <algorithm>
#include <cstring>
#include <gtest/gtest.h>

using namespace ids;

namespace {
// Rewards are single bits in 32-bit words: bit 37 is bit 5 of word 1.
void win(int bit) { Progress_Adventure().rewardBits[bit / 32] |= 1u << bit % 32; }

struct Scenes : testing::Test {
    FreshSpu silence;
    Paper paper;  // also creates a fresh level
    GameState& game = Game();

    Scenes() {
        g_settings.skipPodium = g_settings.skipCutscenes = false;
        game.gameMode = GameMode::Adventure | GameMode::Hub;
        game.overlayIndex = Overlay::Scene;
        game.levelFreshlyLoaded = 1;
        game.frameTicks = 32;
        Globals().loadStep = LoadStep::None;
        Globals().pendingModeArg = -1;
        Globals().controllers = &Pad_Controllers();
    }
    ~Scenes() override { game.level = nullptr; }

    void model(int id) {
        // The records are static because modelTable keeps pointers to them. Each is cleared before
        // use, so that nothing stays from an earlier test.
        static auto& records = Console_Static<ModelRecord[ModelSlotCount]>();
        records[id] = {};
        records[id].id = i16(id);
        game.modelTable[id] = &records[id];
    }
    void begin(int level) {
        game.levelId = level;
        game.level = TestLevel_LoadSplit(level);
        // Leaving comes first, so that a test can begin several levels in a row and each starts
        // with the last scene's changes undone, such as its volumes.
        Race_Leave(game);
        Race_OnStart(game);
    }
    void run(int frames) {
        for (; frames > 0; --frames) {
            ++game.frameCount;
            paper.clear();
            for (const ThreadBucket& bucket : game.threadBuckets) Thread_RunTree(bucket.first);
            // Dead threads go only after all buckets have run, so no thread is taken out of a
            // chain that is still being walked.
            Thread_DestroyDeadInBuckets();
        }
    }
    int count(const std::string& name) {
        int found = 0;
        for (const ThreadBucket& bucket : game.threadBuckets)
            for (Thread* thread = bucket.first; thread; thread = thread->sibling) found += name == ThreadName_Of(*thread);
        return found;
    }
};
}  // namespace

TEST(SceneScript, EveryOneRunsAndNoneGoesInCirclesWithinAFrame) {
    FreshSpu silence;
    FreshLevel fresh(1, Level::Intro30, GameMode::Adventure | GameMode::Cutscene);
    for (int script = 0; script < int(SceneScript::Count); ++script) {
        Scene_State() = {};
        Thread thread{};
        SceneObject object{};
        CutsceneScript_Set(object.script, SceneScript(script));
        // A script that jumps back without ever waiting would not return from this call, so the
        // test would hang rather than fail. An op at or past Count would mean that the script had
        // run beyond its commands. The scene state is cleared for each script, so none depends on
        // the one before it.
        for (int frame = 0; frame < 50; ++frame) SceneScript_Step(object, thread);
        EXPECT_LT(object.script.command.op, SceneOp::Count) << script;
    }
}

TEST_F(Scenes, ThePodiumShowsTheWinnersAndGivesTheKartBack) {
    for (const int id : {Model::Podium0 + 2, Model::Podium0 + 5, int(Model::PodiumStand), int(Model::Trophy), int(Model::Lirra0)}) model(id);
    const u8 places[] = {Model::Podium0 + 2, Model::Podium0 + 5, 0, Model::Lirra0};  // the first and second racer, nobody in third place, and the hostess
    std::copy(std::begin(places), std::end(places), game.podiumPlaces);
    game.sceneWord = Model::Trophy;
    begin(Level::DriftwoodShore);
    EXPECT_EQ(count("first") + count("second") + count("lirra") + count("podium") + count("prize"), 5);
    EXPECT_EQ(count("third"), 0);
    EXPECT_TRUE(game.gameMode2 & GameMode2::FreezePodium);

    run(60);
    // Nothing in run reads the pad, so Cross stays pressed in every frame until it is cleared
    // below. The first frame with it comes too early to end the scene; during the next 300 the
    // prize arrives and the podium can close.
    Pad_Controllers().pads[0].pressed = PadBit::Cross;
    run(1);
    EXPECT_EQ(game.sceneWord, Model::Trophy) << "the prize has not come down yet";
    run(300);
    Pad_Controllers().pads[0].pressed = 0;
    run(60);
    EXPECT_EQ(game.sceneWord, 0);
    EXPECT_EQ(count("first") + count("podium") + count("prize") + count("victorycam"), 0);
    EXPECT_FALSE(game.gameMode2 & (GameMode2::FreezePodium | GameMode2::AwardTrophy));
    EXPECT_EQ(game.overlayIndex, Overlay::Hub);
    EXPECT_TRUE(game.stateFlags & StateFlag::HudShown);
    EXPECT_EQ(game.ringEffect.target, 0) << "no more paper";
    EXPECT_EQ(Sound_State().musicMode, AudioEvent::HubLayers);
    EXPECT_FALSE(game.drivers[0] && game.drivers[0]->kartInstance && (game.drivers[0]->kartInstance->flags & InstanceFlag::Hidden));
}

TEST_F(Scenes, TheCounterLeavesOutOnlyTheFirstRelicOfATrackUntilItArrives) {
    // The wins add up over the three calls, so their order matters: MarlinBay's sapphire is the
    // first relic of that track, its gold the second, and DustbowlGorge's sapphire is a first
    // again. Only a first one sets AwardRelic.
    const auto arrivesAfter = [this](int relic) {
        win(relic);
        game.sceneWord = Model::Relic;
        begin(Level::DriftwoodShore);
        EXPECT_EQ(count("prize"), 1);
        return (game.gameMode2 & GameMode2::AwardRelic) != 0;
    };
    model(Model::Relic);
    EXPECT_TRUE(arrivesAfter(RewardBit::Sapphire0 + Level::MarlinBay));
    EXPECT_FALSE(arrivesAfter(RewardBit::Gold0 + Level::MarlinBay)) << "the number of relics is as before";
    EXPECT_TRUE(arrivesAfter(RewardBit::Sapphire0 + Level::DustbowlGorge));
}

TEST_F(Scenes, ACupHasItsOwnPodium) {
    for (i16 seat = 0; seat < 3; ++seat) {
        Driver& racer = *static_cast<Driver*>(AllocMem(sizeof(Driver)));
        std::memset(static_cast<void*>(&racer), 0, sizeof racer);
        racer.driverId = u8(seat);
        // Seats 0, 1 and 2 end the race with ranks 1, 2 and 0 but hold 28, 27 and 26 cup points.
        // Seat 2 is therefore first by the race, and seat 0 in the cup.
        racer.rank = i16((seat + 1) % 3);
        game.drivers[seat] = &racer;
        Globals().characterIds[seat] = seat;
        game.cupPoints[seat] = 28 - seat;
    }
    Podium_LevelAfterWin(Model::Trophy, Level::DriftwoodShore);
    EXPECT_EQ(game.podiumPlaces[0], Model::Podium0 + 2) << "by the race";
    game.gameMode |= GameMode::Cup;
    Podium_LevelAfterWin(Model::Gem, Level::DriftwoodShore);
    for (i32 place = 0; place < 3; ++place) EXPECT_EQ(game.podiumPlaces[place], Model::Podium0 + place);
}

TEST_F(Scenes, WithoutAnyModelThePodiumStillEnds) {
    game.sceneWord = Model::Key;
    game.podiumPlaces[0] = Model::Podium0;
    begin(Level::DriftwoodShore);
    // No button is pressed and there is no prize model to wait for, so the podium has to end by
    // itself within these 400 frames.
    run(400);
    EXPECT_EQ(game.sceneWord, 0);
    EXPECT_FALSE(game.gameMode2 & GameMode2::FreezePodium);
}

TEST_F(Scenes, TheLastRaceLeadsThroughTheCreditsBackToTheHub) {
    EXPECT_EQ(Podium_LevelAfterWin(Model::Trophy, Level::SunkenVaults), Level::SunkenVaults);
    EXPECT_EQ(Podium_LevelAfterWin(Model::HudSize, Level::PrismHollow), Level::PrismHollow);
    begin(Level::PrismHollow);
    run(400);
    // This ending follows while FinalChallenge is not won. Further down, with it won and the
    // podium skipped, Podium_LevelAfterWin names Ending43 itself.
    EXPECT_EQ(Globals().pendingModeArg, Level::Ending42);
    g_settings.skipPodium = true;
    Podium_LevelAfterWin(Model::Trophy, Level::SunkenVaults);
    EXPECT_EQ(game.sceneWord, 0) << "the hub has no podium";
    win(RewardBit::FinalChallenge);
    EXPECT_EQ(Podium_LevelAfterWin(Model::HudSize, Level::PrismHollow), Level::Ending43);
    g_settings.skipPodium = false;

    Globals().loadStep = LoadStep::None;
    game.gameMode = GameMode::Adventure | GameMode::Cutscene;
    game.gameMode2 = GameMode2::CreditsScene;
    begin(Level::Credits44);
    run(250);
    EXPECT_FALSE(Credits_State().dancer) << "the disc has none";
    EXPECT_GE(Credits_State().number, 1) << "but the others have their turn";
    Pad_Controllers().pads[0].pressed = PadBit::Start;
    run(1);
    EXPECT_EQ(Globals().pendingModeArg, Level::PrismHollow);
    EXPECT_FALSE(game.gameMode2 & GameMode2::CreditsRunning);

    // The loop below stops at the first value that isn't negative, so with the old request still
    // in place it would not run at all.
    Globals().pendingModeArg = -1;
    Pad_Controllers().pads[0].pressed = 0;
    begin(Level::Credits44);
    constexpr i32 Longest = 60 * 30;
    for (i32 frame = 0; frame < Longest && Globals().pendingModeArg < 0; ++frame) run(1);
    EXPECT_EQ(Globals().pendingModeArg, Level::PrismHollow) << "nobody dances on when all names have gone by";
}

TEST_F(Scenes, TheAdventureBeginsWithASceneThatCanBeSkipped) {
    game.gameMode = GameMode::Adventure | GameMode::Cutscene;
    begin(Level::Intro30);
    EXPECT_EQ(count("introcam"), 1);
    run(20);
    EXPECT_EQ(Globals().pendingModeArg, -1);
    Pad_Controllers().pads[0].pressed = PadBit::Cross;
    run(60);
    EXPECT_EQ(Globals().pendingModeArg, Level::DriftwoodShore);

    Globals().loadStep = LoadStep::None;
    // The first half left DriftwoodShore here, which is also the answer expected below, so without
    // this line the last check would prove nothing.
    Globals().pendingModeArg = -1;
    g_settings.skipCutscenes = true;
    begin(Level::Intro30);
    // The setting counts while the level begins, so it can be put back at once; no frame has to
    // run before the next level is asked for.
    g_settings.skipCutscenes = false;
    EXPECT_EQ(Globals().pendingModeArg, Level::DriftwoodShore) << "for who has chosen to see none";
}

TEST_F(Scenes, VolumesOfASceneAreNeverThePlayersOwn) {
    constexpr i32 Chosen = 90;
    Sound_SetChannelVolume(MusicChannel, Chosen);
    game.gameMode = GameMode::Adventure | GameMode::Cutscene;
    begin(Level::Intro30);
    SceneObject object{};
    Thread thread{};
    // Of the three volumes b is the music's: it goes to 20 at once, while options captured for a
    // save in the meantime still hold the player's 90.
    object.script.command = {.op = SceneOp::SetVolumes, .a = 10, .b = 20, .c = 30};
    SceneScript_StepCommand(object, thread);
    EXPECT_EQ(Sound_GetChannelVolume(MusicChannel), 20);
    Options_CaptureForSave();
    EXPECT_EQ(Progress_Records().options.musicVolume, Chosen);
    Race_Leave(game);
    EXPECT_EQ(Sound_GetChannelVolume(MusicChannel), Chosen) << "although the scene has not ended by itself";
}

TEST_F(Scenes, TheRacersTurnToTheSpeaker) {
    // The parts add up to 230 frames, by which time this racer is the one speaking.
    constexpr int IntoTheSecondLine = 30 + 125 + 15 + 60, Speaker = Model::Intro0 + num(CharacterId::Zyrox);
    game.gameMode = GameMode::Adventure | GameMode::Cutscene;
    begin(Level::Intro30);
    ASSERT_EQ(count("introguy"), 7);
    run(IntoTheSecondLine);
    std::vector<Thread*> others;
    Thread* speaker = nullptr;
    // Sorts the threads by model into the speaker and the other racers; a thread outside the range
    // of the intro models belongs to neither.
    for (Thread* thread = game.threadBuckets[Bucket::LevelObject].first; thread; thread = thread->sibling) {
        if (thread->modelIndex == Speaker)
            speaker = thread;
        else if (thread->modelIndex >= Model::Intro0 && thread->modelIndex < Model::Intro0 + CharacterCount)
            others.push_back(thread);
    }
    ASSERT_TRUE(speaker);
    EXPECT_EQ(Thread_Object<SceneObject>(speaker)->turned, 0);
    for (Thread* const other : others) {
        const i32 turned = Thread_Object<SceneObject>(other)->turned;
        EXPECT_NE(turned, 0);
        // The sign tells the side: a racer at x 100 turns by a positive amount towards a speaker
        // at 300, and one at 500 by a negative amount.
        EXPECT_EQ(turned > 0, other->instance->matrix.t.x < speaker->instance->matrix.t.x) << other->modelIndex;
    }
}

TEST_F(Scenes, AnObjectGoesAlongItsPathAndStaysBeforeItsLastPoint) {
    game.levelId = Level::MarlinBay;
    game.level = TestLevel_Load(Archive::level(Level::MarlinBay) + 1);
    // At 32 steps to a point an i16 would wrap 38400 to -27136, and the object would lose its
    // place on the path.
    game.level->paths.get()[1].pointCount = 1200;  // 1200 points are 38400 steps, more than an i16 holds
    const LevelPathView path = Level_Path(1);
    ASSERT_EQ(path.count, 1200);
    ModelRecord model{};
    model.id = Model::ScenePath223;
    Instance* const instance = Birth3D(reinterpret_cast<ModelRecord*>(std::memcpy(AllocMem(sizeof model), &model, sizeof model)), "boat#1", nullptr);
    SceneObject object{};
    for (int frame = 0; frame < path.count; ++frame) ScenePath_Update(object, *instance);
    // After 1200 updates the object rests at point 1198, one short of the last index 1199, and
    // further updates must not carry it past that.
    const SVec3 last = path.point(path.count - 2, 3);
    EXPECT_EQ(instance->matrix.t.x, last.x);
    EXPECT_EQ(instance->matrix.t.z, last.z);
}
