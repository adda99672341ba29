/*
 * Turns rumble requests into motor values for each pad and sends them to the devices. The Pad_Set
 * functions only store timers and strengths in the driver's ControllerRecord. Pad_UpdateRumble
 * then works out the motor values, cuts them to the current budget and marks pads as Pending.
 * Pad_UpdateActuators sends the Pending ones, so it has to run after Pad_UpdateRumble for a change
 * to go out in the same frame. Steering wheels share the records but use their own force fields,
 * and motorA then holds a force command.
 */
#include "game/engine/rumble.h"

#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "game/engine/controller.h"
#include "game/engine/driver.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "psx/pad/pad_frame.h"
#include "psx/pad/pad_port.h"

#include <algorithm>

using namespace ids;

namespace {
constexpr u8 FastMotorNeeds = 10, StrongMotorNeeds = 20;  // electric current, in the unit of Budget
constexpr int Budget = 60;                                // electric current that the console has for all motors together
constexpr i32 LongestIdle = 900;                          // frames (at 30 a second) after which an untouched pad doesn't rumble any more
constexpr u8 SteeringWheel = 0xE3, WheelHolds = 0x40, WheelPushes = 0x30;

enum ActuatorState : i16 { Resting, Pending, Sent };

// Null if there are no controllers, if the computer drives the kart or if the driver's number has
// no pad; callers must check for it.
ControllerRecord* padOf(const Driver& driver) {
    ControllerBlock* const block = Globals().controllers.get();
    return !block || driver.kartFlags & KartFlag::ComputerDriven || driver.driverId >= std::size(block->pads) ? nullptr : &block->pads[driver.driverId];
}

ControllerRecord* listeningPad(const Driver& driver) {
    ControllerRecord* const pad = padOf(driver);
    // The mute flags lie in consecutive bits, one for each port, so the port check must come
    // before the shift.
    const bool isMuted = driver.driverId < PadPortCount && Game().gameMode & GameMode::MutePad0 << driver.driverId;
    return pad && !isMuted && pad->idle <= frames(LongestIdle) ? pad : nullptr;
}

void countDown(i32& timer) { timer = std::max(timer - 1, 0); }
bool isWheel(const ControllerRecord& pad) { return pad.packet && pad.packet.get()[1] == SteeringWheel; }

bool mayShake(const GameState& game) {
    if (game.gameMode & GameMode::AnyPause || game.pauseCountdown) return false;
    const i16 screen = Globals().transitionLevel;  // 0, 5000 and -5000: no transition is running
    return screen == 0 || screen == 5000 || screen == -5000 || !(game.stateFlags & StateFlag::CreditLineOnly);
}

// Clears the timers as well as the motors, so an old rumble doesn't go on after a pause. A wheel
// that is being held keeps its holding force.
void rest(ControllerRecord& pad) {
    pad.motorA = isWheel(pad) && pad.wheelHoldCount ? WheelHolds : 0;
    pad.motorB = 0;
    pad.timerA = pad.timerB = 0;
    pad.wheelStrength = 0;
    pad.wheelTimer = 0;
}

// The order sets the priority: holding first, then a timed force, then the steady level.
u8 wheelForce(ControllerRecord& pad, const GameState& game) {
    if (pad.wheelHoldCount) return WheelHolds;
    if (pad.wheelTimer) {
        const u8 strength = pad.wheelStrength;
        // This timer runs in ticks, while timerA and timerB count updates. The strength was copied
        // before, so the update in which the timer runs out still uses it.
        pad.wheelTimer = i16(std::max(pad.wheelTimer - game.frameTicks, 0));
        if (!pad.wheelTimer) pad.wheelStrength = 0;
        return strength;
    }
    u8 level = pad.wheelLevel;
    // The low four bits of wheelBase choose the frames with a weaker push. With 0x31, even frames
    // use 0x31 and odd ones 0x21, which gives the commands 0x33 and 0x32.
    if (level < pad.wheelBase || pad.wheelHold) level = u8(game.frameCount & pad.wheelBase & 15 ? std::max(pad.wheelBase - 16, 0) : pad.wheelBase);
    return u8(WheelPushes | level >> 4);
}

void shakeWheel(ControllerRecord& pad, const GameState& game) {
    pad.motorA = wheelForce(pad, game);
    pad.motorB = 0;
    // The request lasts for one update and must be set again to go on.
    pad.wheelHold = 0;
    countDown(pad.timerA);
    countDown(pad.timerB);
}

void shake(ControllerRecord& pad, const GameState& game) {
    // The motor runs in frames that share no set bit with the mask: a mask of 0 means constantly,
    // 1 every other frame.
    pad.motorA = pad.timerA > 0 && !(pad.motorMask & u32(game.frameCount) & 0xFF) ? 255 : 0;
    // Pad_SetRumbleB compares new levels with pending1, so it must return to 0 for a weaker rumble
    // to be accepted later.
    if (pad.timerB <= 0) pad.pending1 = 0;
    pad.motorB = pad.pending1;
    countDown(pad.timerA);
    countDown(pad.timerB);
}

int needs(const ControllerBlock& block) {
    int sum = 0;
    for (int i = 0; i < block.count; ++i) {
        const ControllerRecord& pad = block.pads[i];
        sum += (pad.motorA ? pad.levelA : 0) + (pad.motorB ? pad.levelB : 0);
    }
    return sum;
}

// If the motors need too much current, some stay off. They are switched off pad by pad, and each frame begins with another pad.
void keepBudget(ControllerBlock& block) {
    // The test avoids a division by zero when there are no pads.
    const int first = block.count ? Globals().frameCounter % block.count : 0;
    // Strong motors go off before any fast one. If four pads run both motors at 10 and 20, they
    // need 120; three strong motors are stopped, and at exactly 60 the loop ends.
    for (u8 ControllerRecord::*const motor : {&ControllerRecord::motorB, &ControllerRecord::motorA})
        for (int i = 0; i < block.count && needs(block) > Budget; ++i) block.pads[(first + i) % block.count].*motor = 0;
}
}  // namespace

void Pad_SetRumbleA(Driver& driver, i32 duration, i32 pattern) {
    ControllerRecord* const pad = listeningPad(driver);
    // Converted before the comparison because timerA is already in frames; a request that wouldn't
    // outlast the running one is dropped together with its pattern.
    duration = frames(duration);
    if (!pad || duration <= pad->timerA) return;
    pad->timerA = duration;
    pad->motorMask = u32(pattern);
}

void Pad_SetRumbleB(Driver& driver, i32 duration, i32 level) {
    ControllerRecord* const pad = listeningPad(driver);
    // Here strength decides, not duration: an equal level is ignored too and doesn't extend the
    // timer.
    if (!pad || level <= pad->pending1) return;
    pad->timerB = frames(duration);
    pad->pending1 = u8(std::min(level, 255));
}

void Pad_SetWheelForce(const Driver& driver, i32 code, i32 time) {
    ControllerRecord* const pad = padOf(driver);
    // Only the low four bits count as strength: 0x35 doesn't replace 0x47, since 5 is less than 7.
    // An equal strength does replace it.
    if (!pad || (code & 15) < (pad->wheelStrength & 15)) return;
    pad->wheelStrength = u8(code);
    pad->wheelTimer = i16(time);
}

// Leaves the motor values alone; on an ordinary pad the next Pad_UpdateRumble turns them off
// because the timers are 0.
void Pad_EndRumble() {
    for (ControllerRecord& pad : Pad_Controllers().pads) {
        pad.timerA = pad.timerB = 0;
        pad.wheelBase = pad.wheelStrength = 0;
        pad.wheelTimer = 0;
    }
}

void Rumble_SetNeeds(ControllerRecord& pad) {
    pad.levelA = FastMotorNeeds;
    pad.levelB = StrongMotorNeeds;
}

void Pad_UpdateRumble(ControllerBlock& block) {
    const GameState& game = Game();
    const bool shakes = mayShake(game);
    for (int i = 0; i < block.count; ++i) {
        ControllerRecord& pad = block.pads[i];
        if (!shakes)
            rest(pad);
        else if (isWheel(pad))
            shakeWheel(pad, game);
        else
            shake(pad, game);
        // Lowered after the force was chosen, so a count of 3 holds the wheel for three updates,
        // also while the game is paused.
        if (pad.wheelHoldCount) --pad.wheelHoldCount;
    }
    keepBudget(block);
    for (ControllerRecord& pad : block.pads) {
        const i16 now = i16(pad.motorA | pad.motorB << 8);
        // the devices stop a motor after a while, so the state of a running motor is sent in each frame
        if (now || pad.lastSent) pad.actuatorState = Pending;
        // When a motor stops, lastSent is still set for one more update, so the zeros are sent
        // too.
        pad.lastSent = now;
    }
}

void Pad_UpdateActuators(ControllerBlock& block) {
    for (int i = 0; i < int(std::size(block.pads)); ++i) {
        ControllerRecord& pad = block.pads[i];
        if (!pad.packet || i >= PadPortCount) {
            // A pad without a packet loses its pending command, so nothing old is sent when it
            // comes back.
            pad.actuatorState = Resting;
        } else if (pad.actuatorState == Pending && Pad_TypeOf(i)) {
            const u8 motors[] = {pad.motorA, pad.motorB};
            pad.actuatorWord = 0;
            Pad_Rumble(i, motors, 2);
            // Keeps the same values from being sent again until Pad_UpdateRumble sets Pending.
            pad.actuatorState = Sent;
        }
    }
}
