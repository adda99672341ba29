// The karts' engines.
#include "core/ids/kart.h"
#include "core/ids/level.h"
#include "core/ids/object.h"
#include "game/engine/driver.h"
#include "game/engine/sound/kart_sound.h"
#include "game/engine/thread.h"
#include "game/world/kart/kart_states.h"
#include "tests/support/console_static.h"
#include "tests/support/sound_engine.h"

#include <algorithm>
#include <cstdlib>
#include <memory>

using namespace ids;

// Four player engines and four engines of other karts sound together. The others stand at 100,
// 1100, 2100 and 3100 with their balance moving from 64 to 256, so both the fall in volume and the
// cut-off show in `otherKartVolumes`.
TEST_F(SoundEngine, EightEnginesWithDistanceAndBalance) {
    for (i16 i = 0; i < 8; ++i) Globals().characterIds[i] = i;
    auto karts = std::make_unique<Driver[]>(8);
    for (u8 i = 0; i < 8; ++i) {
        karts[i].driverId = i;
        karts[i].kartFlags = KartFlag::OnGround;
        karts[i].stats.speedLow = 12000;
        karts[i].speedTarget = karts[i].forwardSpeed = i16(1500 * i);
        ASSERT_TRUE(Sound_StartEngine(i < 4 ? Kart_EngineSoundId(&karts[i]) : EngineSound::Others0 + i - 4, Sound_Word(0)));
    }
    Recording sound;
    for (int frame = 0; frame < 60; ++frame) {
        for (int i = 0; i < 4; ++i) Kart_UpdateEngineSound(&karts[i]);
        for (int i = 4; i < 8; ++i) Kart_UpdateOtherEngineSound(&karts[i], &karts[0], i - 4, 1000 * (i - 4) + 100, 0, 64 * (i - 3));
        const Recording piece = play(1);
        sound.insert(sound.end(), piece.begin(), piece.end());
    }
    Sound_Save("engines-8", sound);
    EXPECT_EQ(playing(), 8);
    // Measuring begins half a second in, after the engines have had 30 frames to settle.
    const SoundFigures figures = Sound_Measure(sound, AudioRate / 2);
    EXPECT_GT(figures.left, 0.02);
    EXPECT_EQ(figures.clipped, 0);
    const i32(&volumes)[4] = Sound_State().otherKartVolumes;
    EXPECT_GT(volumes[0], 2 * volumes[1] - 20);
    EXPECT_GT(volumes[1], 0);
    EXPECT_EQ(volumes[2], 0) << "2,100 away";
    Sound_StopEngine(Kart_EngineSoundId(&karts[0]));
    EXPECT_EQ(playing(), 7);
    // The engine of kart 0 was stopped above. Entering the driving state from the warp pad state
    // has to start it again, which brings the count from 7 back to 8.
    karts[0].kartState = KartState::WarpPad;
    Driver_EnterDrivingState(nullptr, &karts[0]);
    EXPECT_EQ(playing(), 8) << "the pad led nowhere";
}

TEST_F(SoundEngine, EachPlayerHasOneEngineHoweverOftenARaceBegins) {
    static auto& karts = Console_Static<Driver[2]>();
    for (u8 seat = 0; seat < 2; ++seat) {
        karts[seat] = {};
        karts[seat].driverId = seat;
        Game().drivers[seat] = &karts[seat];
    }
    // Nothing stops the engines between the races, so the count stays at two only if starting an
    // engine that already runs adds no voice.
    for (int race = 0; race < 3; ++race) {
        Kart_StartPlayerEngines();
        EXPECT_EQ(playing(), 2) << race;
    }
}

TEST_F(SoundEngine, APlayerHearsBoostsAndSlidesComputerKartsHaveACeiling) {
    Globals().characterIds[0] = 0;
    const auto kart = std::make_unique<Driver>();
    kart->stats.speedLow = 13000;
    const i32 own = Kart_EngineSoundId(kart.get()), other = EngineSound::Others0;
    for (const i32 id : {own, other}) ASSERT_TRUE(Sound_StartEngine(id, Sound_Word(0)));
    // Gives the pitch of the voice with this id, or 0 if no such voice is active.
    const auto pitchOf = [](i32 id) {
        int pitch = 0;
        Sound_EachActiveVoice([&](const SoundVoice& voice) { pitch = voice.id == u32(id) ? voice.pitchByte : pitch; });
        return pitch;
    };
    // Each moment must sound more than 8 steps higher than the one before. The third has the same
    // speed as the second and differs only in that the wheels are off the ground.
    const struct {
        i32 speed;
        u32 flags;
    } moments[] = {{6000, KartFlag::OnGround}, {13000, KartFlag::OnGround}, {13000, 0}, {20000, KartFlag::OnGround}};  // rolling, cruising, hopping, boosting
    int before = 0;
    for (const auto& moment : moments) {
        kart->speedTarget = kart->forwardSpeed = i16(moment.speed);
        kart->kartFlags = moment.flags;
        for (int frame = 0; frame < 40; ++frame) Kart_UpdateEngineSound(kart.get());
        EXPECT_GT(pitchOf(own), before + 8) << moment.speed;
        before = pitchOf(own);
        // The same kart is also heard as a computer kart. There its pitch may not pass 170, even
        // at the boost speed of 20000.
        Kart_UpdateOtherEngineSound(kart.get(), kart.get(), 0, 100, 0, 128);
        EXPECT_LE(pitchOf(other), 170);
    }
}

namespace {
// Holds what the search for the nearest karts needs of one rival: the thread in the list, the
// place in the instance and the speed in the kart.
struct Rival {
    Thread thread;
    Instance instance;
    Driver kart;
};
}  // namespace

// Rival 0 stands next to the player, rival 1 races past, and rival 2 is far away until the end.
TEST_F(SoundEngine, EachNearRivalKeepsTheVoiceAndEnginesFollowTheSpeed) {
    constexpr i32 FullSpeed = 13000;
    static auto& rivals = Console_Static<Rival[3]>();
    static auto& listener = Console_Static<Driver>();
    listener = {};
    Game().playerCount = 1;
    Game().drivers[0] = &listener;
    for (u8 i = 0; i < 3; ++i) {
        Rival& r = rivals[i] = {};
        r.kart.driverId = u8(1 + i);
        r.kart.kartFlags = KartFlag::ComputerDriven | KartFlag::OnGround;
        r.kart.stats.speedLow = r.kart.forwardSpeed = FullSpeed;
        r.thread.object = &r.kart;
        r.thread.instance = &r.instance;
        // The threads form a list through `sibling`, and the robot bucket below points at the
        // first one.
        r.thread.sibling = i < 2 ? &rivals[i + 1].thread : nullptr;
        r.instance.matrix.t.z = 8000;
    }
    rivals[0].kart.forwardSpeed = 0;
    rivals[0].kart.kartFlags = KartFlag::ComputerDriven | KartFlag::Airborne;
    Game().threadBuckets[Bucket::Robot].first = &rivals[0].thread;
    // There are two voices for three rivals, so the test can see which rival holds a voice and how
    // it changes hands.
    for (const i32 voice : {0, 1}) ASSERT_TRUE(Sound_StartEngine(EngineSound::Others0 + voice, Sound_Word(0)));
    const auto pitchOf = [](i32 voice) {
        int pitch = 0;
        Sound_EachActiveVoice([&](const SoundVoice& v) { pitch = v.id == u32(EngineSound::Others0 + voice) ? v.pitchByte : pitch; });
        return pitch;
    };
    // Moves the rivals, runs one update and returns the larger pitch change of the two voices. A
    // voice that swapped its kart without a glide would show up here as a jump.
    const auto hear = [&](i32 standing, i32 passing, i32 distant) {
        const i32 before[] = {pitchOf(0), pitchOf(1)};
        const i32 places[] = {standing, passing, distant};
        for (int i = 0; i < 3; ++i) rivals[i].instance.matrix.t.z = places[i];
        EngineSound_UpdateNearest();
        return std::max(std::abs(pitchOf(0) - before[0]), std::abs(pitchOf(1) - before[1]));
    };
    for (int frame = 0; frame < 40; ++frame) hear(500, 600, 8000);
    EXPECT_EQ(pitchOf(0), 60) << "idles, though a slope lifts the wheels";
    EXPECT_EQ(pitchOf(1), 169) << "as fast as the pitch goes without a boost";
    // Rival 1 comes from 600 down to 210 and passes rival 0, at 500, after ten frames. If the
    // voices went by rank, the pitches 60 and 169 would change places and jump by 109.
    for (int frame = 0; frame < 40; ++frame) EXPECT_LE(hear(500, 600 - 10 * frame, 8000), 2) << "one rival passes the other " << frame;
    // Rival 0 leaves and rival 2 takes over its voice. From 60 to 169 at no more than 8 a frame
    // takes at least 14 frames, well within the 40.
    for (int frame = 0; frame < 40; ++frame) EXPECT_LE(hear(8000, 500, 300), 8) << "another kart gets a voice " << frame;
    EXPECT_EQ(pitchOf(0), pitchOf(1));
}

TEST_F(SoundEngine, MorePlayersMakeQuieterEngines) {
    Sound_StartEngine(0, SoundWordDefault);
    // The number of players is the index, so the first value is never read.
    const int expected[] = {255, 255, 219, 179, 179};
    for (u8 players = 1; players <= 4; ++players) {
        Game().playerCount = players;
        EXPECT_EQ(Sound_UpdateEngine(0, SoundWordDefault), 1);
        EXPECT_EQ(static_cast<SoundVoice*>(Globals().activeVoices.first.as<void>())->volume, expected[players]);
    }
    EXPECT_EQ(Sound_UpdateEngine(24, SoundWordDefault), 0);
}

TEST_F(SoundEngine, GasHeldFromTheLoadOnRevsTheEngine) {
    Driver kart{};
    kart.stats.speedLow = 8000, kart.stats.speedHigh = 11000;
    kart.gasInput = 1;
    Game().frameTicks = 32;
    // No call without gas comes first, so revving may not depend on having seen the pedal
    // released.
    for (int frame = 0; frame < 10; ++frame) Kart_EngineRevving(nullptr, &kart);
    EXPECT_GT(kart.revLevel, 8000);
    EXPECT_FALSE(Sound_IsEffectPlaying(Sound::OverRev));
}

TEST_F(SoundEngine, RevvingTooLongLocksTheGas) {
    Driver kart{};
    kart.stats.speedLow = 8000, kart.stats.speedHigh = 11000;
    Game().frameTicks = 32;
    kart.gasInput = 0;
    Kart_EngineRevving(nullptr, &kart);
    EXPECT_EQ(kart.revTarget, 9000);
    kart.gasInput = 1;
    int frames = 0;
    // Bit 2 of `revFlags` marks the locked gas. The bound of 100 ends the loop if the lock never
    // comes.
    for (; !(kart.revFlags & 2) && frames < 100; ++frames) Kart_EngineRevving(nullptr, &kart);
    EXPECT_LT(frames, 40);
    EXPECT_TRUE(Sound_IsEffectPlaying(Sound::OverRev));
    EXPECT_EQ(kart.revDisplayMode, 2);
    for (int i = 0; i < 30; ++i) Kart_EngineRevving(nullptr, &kart);
    EXPECT_EQ(kart.revLevel, 0) << "until the gas is released";
    // Letting go for 30 frames lifts the lock, and one frame of gas then raises the revs again.
    kart.gasInput = 0;
    for (int i = 0; i < 30; ++i) Kart_EngineRevving(nullptr, &kart);
    kart.gasInput = 1;
    Kart_EngineRevving(nullptr, &kart);
    EXPECT_GT(kart.revLevel, 0);
}

TEST_F(SoundEngine, PanSlotsGlide) {
    PanSlot_Reset();
    PanSlot_Select(0);
    const PanSlot* const slots = Sound_State().panSlots;
    // The eight slots form a ring, so the neighbours of slot 0 are 7 and 1. They sound to its left
    // and right, which makes three voices.
    EXPECT_EQ(slots[7].balance, 60);
    EXPECT_EQ(slots[1].balance, 195);
    EXPECT_EQ(playing(), 3);
    for (int i = 0; i < 40; ++i) PanSlot_Update();
    EXPECT_EQ(slots[0].volume, 255);
    PanSlot_Reselect(1);
    int updates = 0;
    for (; slots[0].balance != 60; ++updates) PanSlot_Update();
    // Slot 0 is now a neighbour of slot 1 and glides aside in steps of 2: 34 steps cover the 68
    // from 128 to 60.
    EXPECT_EQ(updates, 34);
    PanSlot_AllOff();
    for (int i = 0; i < 40; ++i) PanSlot_Update();
    EXPECT_EQ(playing(), 0);
}
