// The sound engine with the sounds of a test disc.
#pragma once
#include "game/engine/game_globals.h"
#include "game/engine/loading/cd.h"
#include "game/engine/sound/sequencer.h"
#include "game/engine/sound/sound.h"
#include "game/engine/sound/sound_load.h"
#include "game/engine/sound/sound_voice.h"
#include "psx/disc/disc.h"
#include "tests/support/fresh_game.h"
#include "tests/support/sound.h"
#include "tests/support/test_disc.h"
#include <gtest/gtest.h>

// Starts the game's sound code on a disc image and lets a test run it one blank at a time. `play`
// does a blank's update and then mixes that blank's frames, so the recording shows what the engine
// sent to the voices.
class SoundEngine : public testing::Test {
protected:
    void SetUp() override { start("good"); }
    static void start(const char* disc) {
        // `ASSERT_EQ` returns from the function that contains it, so `start` must return void, and
        // a bad disc ends the start here.
        ASSERT_EQ(Disc_ValidateImage(TestDisc_Image(disc).string(), true), DiscCheck::Valid);
        Cd_Init();
        Sound_State().reverbPreset = 5;
        ASSERT_EQ(Sound_StartUp("\\sounds\\kart.hwl;1"), 1);
        Sound_LoadBanksAtBoot();
    }
    static Recording play(int blanks) {
        Recording out;
        for (int i = 0; i < blanks; ++i) {
            // While the lock is set, the engine isn't updated, but time and mixing go on.
            if (!Globals().soundLock) Sound_Update();
            ++Globals().frameCounter;
            const Recording piece = Sound_Record(AudioFramesPerBlank);
            out.insert(out.end(), piece.begin(), piece.end());
        }
        return out;
    }
    static int playing() { return Globals().activeVoices.count; }
    // Returns value-initialised parameters if no active voice has this handle.
    static VoiceParams paramsOf(u32 handle) {
        VoiceParams out{};
        Sound_EachActiveVoice([&](const SoundVoice& voice) {
            if (voice.id == handle) out = Sound_State().pending[voice.voiceIndex];
        });
        return out;
    }

    // Members are destroyed in reverse order, so the sound processor shuts down while the game
    // state still exists.
    FreshGame m_game;
    FreshSpu m_spu;
};
