/*
 * Turns a player's controller into steering, a wanted speed, hops, drift boosts and fire requests
 * on the Driver, once a frame. Kart_ReadPad picks the pad, shapes the stick with the curve
 * functions and then handles the buttons. Weapon use is found by comparing the flags with those
 * saved at the end of the previous call. Computer-driven karts are left untouched.
 */
#include "game/world/kart/kart_input.h"
#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "core/ids/pad.h"
#include "game/engine/game_globals.h"
#include "game/world/kart/kart_drift.h"
#include "game/world/kart/kart_speed.h"
#include <algorithm>
#include <cstdlib>

namespace {
using namespace ids;

constexpr i32 Middle = 128, FullLock = 127;
constexpr StickCalibration Plain{Middle, 48, 127};
constexpr i32 PlainLiveWidth = 94;
constexpr u32 HopButtons = PadBit::L1 | PadBit::R1;
constexpr i16 FullGas = 4096;

i32 speedAskedFor(const Driver& d, bool gas, bool brake) {
    constexpr i32 ReverseShare = 3;
    // The brake is tested first, so holding both pedals reverses, at a third of speedLow: 9000
    // gives -3000.
    if (brake) return -d.stats.speedLow / ReverseShare;
    return gas ? Kart_TopSpeed(d) : 0;
}

// Call once a frame: the weapon counts as used if FireRequest was cleared since the last call.
void countWeapon(Driver& d) {
    const bool fired = (d.prevFlags & KartFlag::FireRequest) && !(d.kartFlags & KartFlag::FireRequest);
    if (!fired || d.weaponKind == Weapon::None || d.weaponKind == Weapon::Roulette) return;
    // With 3 left the weapon stays and 2 remain. A count of 1 or 0 means this was the last use,
    // and the weapon goes.
    if (d.weaponCount > 1) {
        --d.weaponCount;
        return;
    }
    d.weaponCount = 0;
    d.weaponKind = Weapon::None;
}

bool mayFire(const Driver& d) {
    if (d.weaponKind == Weapon::None || d.weaponKind == Weapon::Roulette || (Game().gameMode & GameMode::Hub)) return false;
    const bool isWasted = d.kartState == KartState::MaskGrabbed && (d.weaponKind == Weapon::Shield || d.weaponKind == Weapon::Spring);
    return !isWasted;
}

void pressHop(Driver& d, const ControllerRecord& pad) {
    if (!(pad.pressed & HopButtons)) return;
    // The same buttons hop or take a boost, depending on the state, so a press in a slide never
    // asks for a hop.
    if (d.kartState == KartState::Drifting)
        Kart_TakeDriftBoost(d);
    else
        d.jumpPressed = 1;
}
}  // namespace

i32 Stick_CurveResponse(i32 distance, i32 range, const StickCalibration* calibration) {
    const StickCalibration& c = calibration ? *calibration : Plain;
    if (distance <= c.deadZone) return 0;
    if (distance >= c.saturation) return range;
    // The first half of the live width gives only a fifth of the range, for fine steering. With
    // the plain values and a range of 127, half is 47 and gentle 25, so a distance of 71 gives 12
    // and one of 95 gives 25.
    const i32 half = std::max((calibration ? c.saturation - c.deadZone : PlainLiveWidth) / 2, 1), in = distance - c.deadZone, gentle = range / 5;
    return in < half ? gentle * in / half : gentle + (range - gentle) * (in - half) / half;
}

i32 Stick_CurveSigned(i32 axis, i32 range, const StickCalibration* calibration) {
    const i32 distance = axis - (calibration ? calibration->centre : Middle);
    const i32 response = Stick_CurveResponse(std::abs(distance), range, calibration);
    return distance < 0 ? -response : response;
}

i32 Stick_LinearResponse(i32 axis, i32 range, const StickCalibration* calibration) {
    const StickCalibration& c = calibration ? *calibration : Plain;
    const i32 distance = axis - c.centre, size = std::abs(distance);
    if (size <= c.deadZone) return 0;
    // The division is reached only between dead zone and saturation, so the divisor is above 0.
    const i32 response = size >= c.saturation ? range : (size - c.deadZone) * range / (c.saturation - c.deadZone);
    return distance < 0 ? -response : response;
}

const ControllerRecord& Kart_Pad(const Driver& d) {
    static const ControllerRecord s_released = [] {
        ControllerRecord pad{};
        // The sticks need their middle value, since 0 would read as full lock. With this pad a
        // kart rolls out after the race.
        pad.steering = pad.vertical = Middle;
        return pad;
    }();
    return Game().gameMode & GameMode::RaceOver ? s_released : Pad_Controllers().pads[d.driverId & 7];
}
bool Kart_HoldsHop(const Driver& d) { return Kart_Pad(d).held & HopButtons; }

void Kart_ReadPad(Thread*, Driver* driver) {
    Driver& d = *driver;
    if (d.kartFlags & KartFlag::ComputerDriven) return;
    const ControllerRecord& pad = Kart_Pad(d);
    d.steerInput = i8(-Stick_CurveSigned(pad.steering, FullLock, pad.calibration));  // above 0: to the left
    // A rev block takes away the gas except while revving. The brake still works.
    const bool blocked = d.revBlock && d.kartState != KartState::Revving;
    const bool gas = (pad.held & PadBit::Cross) && !blocked, brake = pad.held & PadBit::Square;
    d.gasInput = gas ? FullGas : 0;
    // Limited because the target is cast to 16 bits, where a larger top speed would turn negative.
    d.speedTarget = i16(std::min(speedAskedFor(d, gas, brake), 0x7FFF));
    pressHop(d, pad);

    // Has to come before the new request. If the button were handled first, a request cleared and
    // set again at once would hide the shot, and mayFire would still see a weapon that is used up.
    countWeapon(d);
    if ((pad.pressed & PadBit::Circle) && mayFire(d)) d.kartFlags |= KartFlag::FireRequest;
    // Saved last, so that the next call can tell whether this request was cleared in between.
    d.prevFlags = d.kartFlags;
}
