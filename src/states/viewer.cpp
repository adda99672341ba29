/*
 * Feeds a recorded race to the game in place of the player's pad, and lets the player pause it,
 * step it and change its speed. The state is kept in `g_viewer`. `Viewer_Input` rewrites the pad,
 * `Viewer_HoldsFrame` tells whether the game must stand still, and `Viewer_AfterFrame` ends a
 * single step. While no viewer is active, the same input path packs the player's pad into
 * `recorded` if recording is armed. When the race or its frames end, speed, sound and pause go
 * back to normal.
 */
#include "states/viewer.h"

#include "core/ids/game_mode.h"
#include "core/ids/pad.h"
#include "game/asks/recording.h"
#include "game/engine/game_globals.h"
#include "game/engine/sound/sound.h"
#include "game/engine/sound/sound_voice.h"
#include "psx/vblank.h"
#include "renderer/console_asks.h"

#include <algorithm>
#include <utility>

using namespace ids;

ViewerState g_viewer;

namespace {
constexpr i16 Middle = 128;
constexpr u32 LiveButtons = PadBit::Start | PadBit::Select;

void setSpeed(int speed) { FramePacer_SetRatio(ReplaySpeeds[speed].numerator, ReplaySpeeds[speed].denominator); }

bool isAtEnd() { return g_viewer.frame >= g_viewer.frames.size() || Game().gameMode & GameMode::RaceOver; }

// `frozeGame` and `stoppedSound` note what this pause has changed itself. If the sound was already
// paused, `stoppedSound` is false and `giveBack` leaves it paused.
void pause() {
    ViewerState& v = g_viewer;
    v.paused = true;
    v.stepRequest = false;
    v.frozeGame = !(Game().gameMode & GameMode::Paused);
    Game().gameMode |= GameMode::Paused;
    v.stoppedSound = !Globals().soundPaused;
    if (v.stoppedSound) Sound_SetPaused(true);
    setSpeed(UsualReplaySpeed);
}

// `exchange` clears the notes as it reads them, so a second call, or one without a pause, leaves
// the game's pause flag and sound as they are.
void giveBack() {
    ViewerState& v = g_viewer;
    if (std::exchange(v.frozeGame, false)) Game().gameMode &= ~GameMode::Paused;
    if (std::exchange(v.stoppedSound, false)) Sound_SetPaused(false);
    v.paused = v.stepRequest = false;
}

// Lets one frame run while `paused` stays true; `Viewer_AfterFrame` then uses up the request and
// freezes the game again.
void step() {
    g_viewer.stepRequest = true;
    Game().gameMode &= ~GameMode::Paused;
    if (g_viewer.stoppedSound) Sound_SetPaused(false);  // until the end of the frame; otherwise loops that the frame ends would come back after the pause
    setSpeed(UsualReplaySpeed);
}

void pauseSoundAgain() {
    const u32 now = u32(Globals().frameCounter);
    Sound_EachActiveVoice([now](SoundVoice& voice) {  // after many steps, their short sounds would otherwise be heard all together
        if (!(voice.flags & VoiceFlag::Sustained) && voice.startFrame == now) Sound_ReleaseVoice(&voice);
    });
    Sound_SetPaused(true);
}

// During a pause the new speed is just stored; `steerPlayback` applies it when Cross ends the
// pause.
void changeSpeed(int by) {
    g_viewer.speed = std::clamp(g_viewer.speed + by, 0, int(std::size(ReplaySpeeds)) - 1);
    if (!g_viewer.paused) setSpeed(g_viewer.speed);
}

void steerPlayback(u32 held) {
    ViewerState& v = g_viewer;
    // A press is a button that is held now and wasn't before. Without a previous state nothing
    // counts, so a button that is already down doesn't trigger anything.
    const u32 pressed = v.hasPrevious ? held & ~v.previousButtons : 0;
    v.previousButtons = held;
    v.hasPrevious = true;
    if (pressed & PadBit::L1) changeSpeed(-1);
    if (pressed & PadBit::R1) changeSpeed(1);
    if (pressed & PadBit::Cross) {
        if (!v.paused) {
            pause();
        } else {
            giveBack();
            setSpeed(v.speed);
        }
    }
    // Comes after Cross, so Cross and Square pressed together in a running race pause it and
    // advance one frame.
    if (pressed & PadBit::Square && v.paused) step();
}

void neutralise(ControllerRecord& pad) {
    std::fill(std::begin(pad.axis), std::end(pad.axis), Middle);
    pad.steering = pad.vertical = Middle;
    pad.held = pad.pressed = pad.released = pad.previous = 0;
}

// Needs `frame` within `frames`, which `isAtEnd` has tested before the call. Presses and releases
// are calculated from two neighbouring recorded frames: Cross in the last one and Cross with
// Square in this one give a press of Square alone.
void playFrame(ControllerRecord& pad) {
    constexpr u32 Recorded = PadBit::All & ~LiveButtons;  // START and SELECT come from the player, not from the recording
    const ViewerState& v = g_viewer;
    const RaceFrame& frame = v.frames[v.frame];
    pad.previous = (pad.previous & LiveButtons) | (v.frame ? v.frames[v.frame - 1].buttons & Recorded : 0);
    pad.held = (pad.held & LiveButtons) | (frame.buttons & Recorded);
    pad.pressed = pad.held & ~pad.previous;
    pad.released = pad.previous & ~pad.held;
    pad.axis[0] = pad.steering = frame.stickX;
    pad.axis[1] = pad.vertical = frame.stickY;
    pad.axis[3] = v.hasAnalog ? i16(frame.buttons >> RaceFrameBit::AnalogShift) : Middle;
}

void recordFrame(const ControllerRecord& pad) {
    constexpr u32 TriggerSteps = 6;
    // Scales 0..255 to steps 0..6, rounded down: 128 * 6 / 255 = 3, and step 6 needs the full 255.
    const u32 stick = u32(std::clamp<i32>(pad.axis[3], 0, 255)), trigger = stick * TriggerSteps / 255;
    g_viewer.recorded = {(pad.held & PadBit::All) | stick << RaceFrameBit::AnalogShift | trigger << RaceFrameBit::TriggerShift |
                             (pad.steering != Middle ? RaceFrameBit::StickX : 0) | (pad.vertical != Middle ? RaceFrameBit::StickY : 0),
                         u8(pad.steering), u8(pad.vertical), 0};
    g_viewer.recordPending = true;
}
}  // namespace

// The recorded buttons, for the display during a watched race. 0: nothing to show.
int InputDisplay_GetPadState(PadPicture& pad) {
    constexpr u32 Hidden = GameMode::LoadPending | GameMode::Cutscene | GameMode::RaceOver | GameMode::MenuScene;
    const ViewerState& v = g_viewer;
    const u32 mode = Game().gameMode;
    if (!v.active || !v.playing || v.frames.empty() || Globals().loadStep != LoadStep::None) return 0;
    if ((mode & Hidden) || ((mode & GameMode::AnyPause) && !v.paused)) return 0;
    // `frame` may already be past the last one, which is then shown.
    const RaceFrame& frame = v.frames[std::min(std::size_t(v.frame), v.frames.size() - 1)];
    pad = {frame.buttons & PadBit::All, frame.stickX, frame.stickY, u8(Middle), u8(v.hasAnalog ? frame.buttons >> RaceFrameBit::AnalogShift : Middle)};
    return 1;
}

void Viewer_Input(ControllerRecord& pad) {
    ViewerState& v = g_viewer;
    if (!v.active) {
        // Undoes a pause or speed left over from a viewer that is no longer active.
        if (v.paused || v.speed != UsualReplaySpeed) Viewer_Reset();
        if (v.recordArmed) recordFrame(pad);
        return;
    }
    if (!v.playing) return;
    if (isAtEnd()) return Viewer_End();
    const bool isMenuOpen = (Game().gameMode & GameMode::AnyPause) && !v.paused;
    if (!v.paused) setSpeed(isMenuOpen ? UsualReplaySpeed : v.speed);
    if (isMenuOpen) {  // an open menu gets the player's buttons, not the recorded ones
        // Forgets the buttons, so that one still held when the menu closes isn't taken for a
        // press.
        v.hasPrevious = false;
        return;
    }
    // until the countdown begins, the viewer's captions are hidden, so the player can't control the viewer
    if (pad.packet && !(Game().gameMode & GameMode::StartIntro)) steerPlayback(pad.held);
    // Tested after `steerPlayback`, so a press of Square lets this same frame through.
    if (v.paused && !v.stepRequest) return neutralise(pad);
    if (!(Game().gameMode & GameMode::AnyPause)) playFrame(pad);
}

bool Viewer_HoldsFrame() { return g_viewer.active && g_viewer.playing && g_viewer.paused && !g_viewer.stepRequest; }

void Viewer_AfterFrame() {
    ViewerState& v = g_viewer;
    if (!v.active || !v.playing) return;
    if (isAtEnd()) return Viewer_End();
    if (!std::exchange(v.stepRequest, false) || !v.paused) return;
    if (v.frozeGame) Game().gameMode |= GameMode::Paused;
    if (v.stoppedSound) pauseSoundAgain();
}

void Viewer_Reset() {
    giveBack();
    g_viewer.speed = UsualReplaySpeed;
    g_viewer.hasPrevious = false;
    g_viewer.previousButtons = 0;
    setSpeed(UsualReplaySpeed);
}

void Viewer_FollowState() {
    ViewerState& v = g_viewer;
    // A paused game without an open menu is taken for the viewer's own pause. Both notes are set
    // with it, so that `giveBack` can lift the pause and let the sound go on.
    v.paused = v.frozeGame = v.stoppedSound = v.active && (Game().gameMode & GameMode::Paused) && !Globals().activeMenu;
    v.stepRequest = v.hasPrevious = false;
    setSpeed(v.paused ? UsualReplaySpeed : v.speed);
}

void Viewer_End() {
    g_viewer.playing = false;
    Viewer_Reset();
}

void Viewer_Stop() {
    Viewer_Reset();
    g_viewer.playing = g_viewer.recordArmed = g_viewer.recordPending = false;
    g_viewer.frame = 0;
    g_viewer.frames.clear();
}

bool Viewer_IsActive() { return g_viewer.active; }

ViewerCaption Viewer_Caption() {
    const ViewerState& v = g_viewer;
    return {v.active && v.playing ? ReplaySpeeds[v.speed].name : nullptr, v.paused};
}
