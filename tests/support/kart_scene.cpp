/*
 * Sets up karts on a loaded level and drives them along its first lane. For each frame a test sets
 * the pads with `hold` or `followLane` and then calls `step`, which advances the clocks and moves
 * the karts. `followLane` steers by the lane point that `onLane` finds nearest, and `hash` lets a
 * test compare whole runs.
 */
#include "tests/support/kart_scene.h"
#include "core/ids/archive.h"
#include "core/ids/kart.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "game/engine/controller.h"
#include "game/engine/fixed_math.h"
#include "game/world/kart/apply_stats.h"
#include "game/world/kart/driver_step.h"
#include "game/world/kart/kart_states.h"
#include "tests/support/test_level.h"
#include <cstdlib>

using namespace ids;

KartScene::KartScene(int level, int karts, bool sixtyFrames) : FreshLevel(1, level) {
    GameState& game = Game();
    game.level = TestLevel_Load(Archive::level(level) + 1);
    fps60Mode = sixtyFrames;
    game.frameTicks = sixtyFrames ? 16 : 32;
    const NavPath& path = *game.level->lanes[0];
    // The lane's points lie directly behind its header in memory.
    lane = reinterpret_cast<const NavFrame*>(&path + 1);
    laneFrames = path.frameCount;
    for (int i = 0; i < karts; ++i) {
        Thread* const thread =
            Thread_Birth(Bucket::Player | ThreadFlag::LargeStack | u32(sizeof(Driver)) << ThreadFlag::ObjectSizeShift, nullptr, "player", nullptr);
        Instance* const instance = Birth3D(nullptr, "kart", thread);
        Driver& driver = *Thread_Object<Driver>(thread);
        std::memset(static_cast<void*>(&driver), 0, sizeof driver);
        thread->modelIndex = Model::PlayerKart;
        thread->instance = instance;
        driver.driverId = u8(i);
        driver.kartInstance = instance;
        driver.weaponKind = Weapon::None;
        game.drivers[i] = &driver;
        Kart_ApplyStats(&driver);
        // Karts start in pairs, two lane points apart: 0 and 1 at point 0, 2 and 3 at point 2,
        // with the even one at side -60.
        place(driver, 2 * (i / 2), i & 1 ? 60 : -60);
        Driver_EnterDrivingState(thread, &driver);
        hold(i, 0);
    }
}
KartScene::~KartScene() {
    Game().level = nullptr;
    fps60Mode = 0;
}

// Lane points are whole units, while positions have 8 more bits for fractions. `side` is measured
// across the direction to the next point: at yaw 0 the cosine is 4096, so side 60 adds 60 to x.
void KartScene::place(Driver& driver, int frame, int side) {
    const SVec3 &at = lane[frame % laneFrames].position, &next = lane[(frame + 1) % laneFrames].position;
    const i32 yaw = Math_Atan2(next.x - at.x, next.z - at.z);
    driver.position = {(at.x + side * Math_Cos(yaw) / 4096) << 8, (at.y + 8) << 8, (at.z - side * Math_Sin(yaw) / 4096) << 8};
    driver.rotation = {0, i16(yaw & 4095), 0};
    Kart_StopMotion(driver);
}

void KartScene::hold(int kart, u32 buttons, int steering) {
    ControllerRecord& pad = Pad_Controllers().pads[kart];
    // Must come before `held` changes. A button counts as pressed only in the first call that
    // holds it, so call this once per frame.
    pad.previous = pad.held;
    pad.held = buttons;
    pad.pressed = buttons & ~pad.previous;
    pad.steering = i16(steering);
    pad.vertical = 128;
}

int KartScene::onLane(int kart) const {
    const LVec3& at = Game().drivers[kart]->position;
    int best = 0;
    i64 nearest = INT64_MAX;
    for (int i = 0; i < laneFrames; ++i) {
        const i64 x = lane[i].position.x - (at.x >> 8), y = lane[i].position.y - (at.y >> 8), z = lane[i].position.z - (at.z >> 8);
        if (const i64 distance = x * x + y * y + z * z; distance < nearest) nearest = distance, best = i;
    }
    return best;
}

void KartScene::followLane(int number, bool drifts) {
    const Driver& d = kart(number);
    const auto angleTo = [&](int ahead) {
        const SVec3& aim = lane[(onLane(number) + ahead) % laneFrames].position;
        const i32 yaw = Math_Atan2(aim.x - (d.position.x >> 8), aim.z - (d.position.z >> 8));
        return Angle_Signed(yaw - d.headingYaw);
    };
    // The near point steers; the far one decides about drifting.
    const i32 turn = angleTo(3), later = angleTo(8);
    u32 buttons = PadBit::Cross;
    i32 stick = turn;
    if (d.kartState == KartState::Drifting) {  // a slide turns the kart; the stick makes the curve wider or tighter
        // A turn of 10 towards the drift's side wants 10 * 256 / 5 = 512. If that equals the
        // middle of the drift's range, the stick stays centred.
        const i32 middle = (d.stats.driftTurnMin + d.stats.driftTurnMax) / 2, wanted = turn * d.driftDirection * 256 / 5;
        stick = d.driftDirection * (wanted - middle) * 128 / d.stats.driftCounterSteer;
        if (later * d.driftDirection > 60) buttons |= PadBit::R1;
        if (d.slideCharge > 0 && d.slideCharge < boostAt) buttons |= PadBit::L1;
    } else if (drifts && std::abs(later) > 220) {
        buttons |= PadBit::R1;
    }
    // 128 is the centre, and a positive turn gives smaller values: 127 becomes 1, and -127 becomes
    // 255.
    hold(number, buttons, 128 - Math_Clamp(stick, -127, 127));
}

void KartScene::step() {
    GameState& game = Game();
    ++game.frameCount;
    ++Globals().frameCounter;
    ++game.frameClock;
    Kart_RunSteps(game);
}

// Empty driver slots add nothing. The bytes include `kartInstance`, so equal hashes also need
// instances at the same places.
u32 KartScene::hash() const {
    u32 hash = 2166136261u;
    for (const Driver* driver : Game().drivers) {
        const u8* const bytes = reinterpret_cast<const u8*>(driver);
        for (std::size_t i = 0; driver && i < sizeof *driver; ++i) hash = (hash ^ bytes[i]) * 16777619u;
    }
    return hash;
}
