/*
 * Runs the curtain from a level and a mode in the globals, while a render flag tells whether it
 * runs at all. The functions that start or place the curtain set all three together through set().
 * Transition_Step then does nothing unless the flag is set, and lets the mode choose between
 * closing and opening. Both kinds of step grow with the frame's ticks.
 */
#include "game/engine/transition.h"

#include "core/ids/game_mode.h"
#include "game/engine/game_globals.h"

#include <algorithm>

using namespace ids;

namespace {
constexpr i32 None = -1;
constexpr i16 SlowestOpening = 300, FastestOpening = 1000;

void set(i32 level, i32 mode, bool running) {
    GameGlobals& g = Globals();
    g.transitionLevel = i16(level);
    g.transitionMode = mode;
    if (running)
        Game().renderFlags |= RenderFlag::Transition;
    else
        Game().renderFlags &= ~RenderFlag::Transition;
}

// Closes fast at first and then slower, by an eighth of the level per 32 ticks: 4000 falls to
// 3500. The last 7 go at once, since level >> 3 would be 0. The speed is reset here for the next
// opening.
void stepClosing(GameGlobals& g, i32 ticks) {
    const i32 level = g.transitionLevel;
    g.transitionSpeed = SlowestOpening;
    // An opening can leave the level below zero, so closing starts again from the open end, 625
    // lower at 32 ticks.
    if (level < 0)
        g.transitionLevel = i16(Transition::Open - std::max(1, ticks * 625 >> 5));
    else if (level > 7)
        g.transitionLevel = i16(level - std::max(1, (level >> 3) * ticks >> 5));
    else if (level > 0)
        g.transitionLevel = Transition::Covered;
    else if (g.transitionArg == 1 || g.transitionArg == -1)
        g.transitionArg = 0;
}

void stepOpening(GameGlobals& g, i32 ticks) {
    // The speed rises before it is used: at 32 ticks 300 becomes 310, and the level falls by 310 /
    // 4 = 77.
    if (g.transitionSpeed < FastestOpening) g.transitionSpeed = i16(g.transitionSpeed + (ticks * 5 >> 4));
    const i32 level = g.transitionLevel - ((g.transitionSpeed >> 2) * ticks >> 5);
    // Once the curtain has left the picture, the cleared flag stops Transition_Step until the next
    // start.
    if (level < -Transition::Running)
        set(Transition::Open, Transition::ModeCover, false);
    else
        g.transitionLevel = i16(level);
}
}  // namespace

bool Transition_IsIdle() { return Globals().transitionLevel == Transition::Covered; }
bool Transition_IsCovering() { return !Transition_IsMoving(Globals().transitionLevel); }

// Other kinds are ignored. An opening uses the speed that the last closing step left, as none is
// set here.
void Transition_Start(i32 kind) {
    if (kind == 1) {
        Globals().transitionTarget = None;
        set(Transition::Open, Transition::ModeCover, true);
    } else if (kind == 2) {
        Globals().transitionArg = None;
        set(Transition::Covered, Transition::ModeOpen, true);
    }
}

void Transition_Reset() {
    Globals().transitionTarget = None;
    set(Transition::Covered, Transition::ModeCover, true);
}

void Transition_Cover() {
    Globals().transitionTarget = None;
    set(Transition::Open, Transition::ModeCover, false);
}

void Transition_CoverIfOpen() {
    if (Transition_IsCovering()) Transition_Start(1);
}

void Transition_Step() {
    GameGlobals& g = Globals();
    if (!(Game().renderFlags & RenderFlag::Transition)) return;
    if (g.transitionMode == Transition::ModeOpen)
        stepOpening(g, Game().frameTicks);
    else if (g.transitionMode == Transition::ModeCover)
        stepClosing(g, Game().frameTicks);
}
