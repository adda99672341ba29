/*
 * Opens a two-winged door once the player has enough keys, and keeps it open on later visits.
 * Door_Birth makes the second wing and a thread whose `update` first decides between open and
 * closed. When the kart comes near a closed door, it is held, the keys appear around it
 * (showKeys), both wings swing apart while the camera watches (swingOpen), and `finish` stores the
 * progress and gives control back. DoorObject carries the stage from call to call in its flags,
 * keyFrame and openAngle. With a seed loaded, the ApDoor functions and not the reward bits tell
 * whether a door is open.
 */
#include "game/world/hub/doors.h"

#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "core/ids/level.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "core/ids/progress.h"
#include "core/log.h"
#include "core/table.h"
#include "game/asks/hub_doors.h"
#include "game/engine/cards/progress.h"
#include "game/engine/driver.h"
#include "game/engine/fixed_math.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/sound/sound.h"
#include "game/engine/transform.h"
#include "game/world/camera/camera_script.h"
#include "game/world/hazards/level_objects.h"
#include "game/world/kart/kart_states.h"
#include "game/world/scene/mask_hint.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>

using namespace ids;

namespace {
// 4096 is both 1.0 in fixed point and a full turn, so a wing is fully open at 1024. Width is the
// distance between the two hinges.
constexpr i32 One = 4096, Quarter = 1024, Width = 1536;
// Has to be at least the largest `keys` of the rules below (4 for LastHub), because birthKeys
// fills the array up to that count.
constexpr i32 MostKeys = 4;
// bit of RunningRace::objectEventFlags; while the bit is set, the level's invisible walls in doors stop nobody
constexpr u32 NearDoor = 2;

namespace DoorFlag {
constexpr u16 CameraStarted = 1, Over = 4, Running = 16;
}

// The thread's own instance is the first wing, and `wing` is the second one, which may be null.
// openAngle goes from 0 (closed) to Quarter (open).
struct DoorObject {
    Ptr<Instance> wing, keys[MostKeys];
    i16 angleX, openAngle, angleZ;
    u16 flags;
    i16 timer, pad30;
    i32 savedStateFlags, keyCount;
    i16 keyFrame;
    SVec3 keyAngles;
    i16 keyOrbit, shrinkStep, number, pad54;
};
static_assert(sizeof(DoorObject) == 56);

// openBit is the progress bit that marks the door as open, and alsoSet is a second bit set on
// opening. -1 stands for no bit.
struct DoorRule {
    i32 level, number;  // number -1: all doors of the hub
    i32 openBit, alsoSet, keys;
};
// Two doors can share their progress: door 4 of DriftwoodShore sets its own bit and DoorShared27,
// which is the openBit of SunkenVaults, and the other way round. Opening either one therefore
// opens both.
constexpr DoorRule Rules[] = {
    {Level::PrismHollow, -1, RewardBit::DoorGem, RewardBit::DoorGem, 2},         {Level::DriftwoodShore, 4, RewardBit::DoorShared4, RewardBit::DoorShared27, 2},
    {Level::DriftwoodShore, 5, RewardBit::DoorBeach5, RewardBit::DoorBeach5, 1}, {Level::SunkenVaults, -1, RewardBit::DoorShared27, RewardBit::DoorShared4, 2},
    {Level::FrostfenReach, -1, RewardBit::DoorFrost, RewardBit::DoorFrost, 3},
};
// Fallbacks for doors without an entry above. Their openBit is -1, so without a seed only
// openAngle can tell that they are open. Other applies whatever its level says, as ruleOf doesn't
// compare it.
constexpr DoorRule LastHub = {Level::IronspireKeep, -1, -1, RewardBit::DoorFrost, 4}, Other = {Level::DriftwoodShore, -1, -1, RewardBit::DoorFrost, 1};

const DoorRule& ruleOf(const DoorObject& door) {
    const i32 level = Game().levelId;
    const auto fits = [&](const DoorRule& rule) { return rule.level == level && (rule.number < 0 || rule.number == door.number); };
    const auto* const found = std::find_if(std::begin(Rules), std::end(Rules), fits);
    return found != std::end(Rules) ? *found : level == LastHub.level ? LastHub : Other;
}

bool hasBit(i32 bit) { return bit >= 0 && WordBits_Has(Progress_Adventure().rewardBits, bit); }
void setBit(i32 bit) {
    if (bit >= 0) WordBits_Set(Progress_Adventure().rewardBits, bit);
}

// The angle counts as well as the bit, since `finish` sets the bit only after the wings have
// reached Quarter.
bool isOpen(const DoorObject& door) {
    if (ApHub_Access().seedLoaded) return ApDoor_IsOpen(Game().levelId, door.number);
    return door.openAngle >= Quarter || hasBit(ruleOf(door).openBit);
}

i32 yawOf(const Instance& instance) { return instance.definition ? instance.definition->angles.y : 0; }

// A position near a door. along: from the first wing's hinge towards the second wing's; before: in front of the closed door.
LVec3 placeBy(const Instance& door, i32 along, i32 before) {
    // At yaw 0 the sine is 0 and the cosine 4096, so `along` is added to x and `before` to z. The
    // products are divided by One only after they are summed.
    const auto [sine, cosine] = Math_SinCos(yawOf(door));
    const LVec3& at = door.matrix.t;
    return {at.x + (cosine * along + sine * before) / One, at.y, at.z + (cosine * before - sine * along) / One};
}

void turnTo(Instance* wing, i32 yaw) {
    if (!wing) return;
    // The position is put back after the rotation is built, so the wing turns on its hinge.
    const LVec3 place = wing->matrix.t;
    Matrix_FromAngles(wing->matrix, {0, i16(yaw), 0});
    wing->matrix.t = place;
}

// The wings turn by the same angle in opposite directions. Both use the yaw of the first instance,
// the one with the level's definition.
void pose(Instance& instance, DoorObject& door, i32 angle) {
    door.openAngle = i16(angle);
    turnTo(&instance, yawOf(instance) + angle);
    turnTo(door.wing, yawOf(instance) - angle);
}

void birthSecondWing(Thread* thread, DoorObject& door) {
    const i32 level = Game().levelId;
    const i32 id = level == Level::FrostfenReach ? Model::Door3 : level == Level::DriftwoodShore && door.number == 5 ? Model::Door2 : Model::Door;
    Instance& first = *thread->instance;
    ModelRecord* const model = Game().modelTable[id];
    door.wing = Birth3D(model ? model : first.model.get(), "door", thread);
    if (!door.wing) return;
    Instance& wing = *door.wing;
    wing.flags |= InstanceFlag::Mirrored | InstanceFlag::SceneObject;
    wing.matrix = first.matrix;
    // A negative x scale mirrors the model, so one model serves for both sides.
    wing.scale[0] = -One;
    wing.matrix.t = placeBy(first, Width, 0);
}

// A wing is drawn at the depth of its hinge, and would hide a kart that touches the wing. farther: behind that place, in entries of the ordering table
void placeInOrder(Instance& wing, i32 farther) {
    constexpr i32 BehindKarts = 1;
    wing.otBiasNear = i8((wing.definition ? wing.definition->depth : 0) + BehindKarts + farther);
}

// Closed wings touch, and the one in front of the camera hides the other one's edge, even if its own hinge is farther away.
void orderWings(Instance& first, const DoorObject& door) {
    if (!door.wing) return placeInOrder(first, 0);
    const CameraView& view = Game().viewRecords[0];
    const auto& sight = view.matrix.m[2];
    const LVec3 middle = placeBy(first, Width / 2, 0), &from = first.matrix.t, &to = door.wing->matrix.t;
    const LVec3 way = {to.x - from.x, to.y - from.y, to.z - from.z};
    // Positive when the camera is on the second wing's side of the middle; the first wing is then
    // the one to push back.
    const bool isBeforeSecond = i64(view.position.x - middle.x) * way.x + i64(view.position.z - middle.z) * way.z > 0;
    const i32 deeper = (sight[0] * way.x + sight[1] * way.y + sight[2] * way.z) / One * (isBeforeSecond ? 1 : -1);
    // `deeper` tells how much farther away the nearer side's hinge lies than the other one. 640
    // gives 640 / 64 + 2 = 12 entries, while -640 gives -8 and so 0, as the order is already
    // right. Fully open wings don't touch and need no correction.
    const i32 farther = door.openAngle < Quarter ? std::max(deeper / 64 + 2, 0) : 0;
    placeInOrder(first, isBeforeSecond ? farther : 0);
    placeInOrder(*door.wing, isBeforeSecond ? 0 : farther);
}

// The flag belongs to the model and not to the instance, so it affects everything that is drawn
// with this model.
void stopTextures(const Instance* wing) {
    constexpr u16 NoAnimation = 2;
    if (wing && wing->model && wing->model->lodCount > 0) wing->model->lods->flags |= NoAnimation;
}

void followSeed(Instance& instance, DoorObject& door) {
    // While the door is running, swingOpen owns the angle; setting it here would make the wings
    // jump in the middle of their swing.
    if (!ApHub_Access().seedLoaded || !door.wing || (door.flags & DoorFlag::Running)) return;
    ApDoor_MirrorProgressBits(Game().levelId, door.number);
    const bool open = ApDoor_IsOpen(Game().levelId, door.number);
    if (open != (door.openAngle == Quarter)) pose(instance, door, open ? Quarter : 0);
}

void enter(Fn<DriverStep> state) { Game().drivers[0]->steps[DriverSlot::EnterState] = state; }

void birthKeys(Thread* thread, DoorObject& door, i32 count, const Instance& kart) {
    GameState& game = Game();
    // The flags are cleared while the scene lasts, and `finish` restores them.
    door.savedStateFlags = game.stateFlags;
    game.stateFlags = 0;
    // Set even if a key can't be created: showKeys calls this function while keyCount is 0, and a
    // second call would overwrite the saved flags with 0.
    door.keyCount = count;
    for (i32 i = 0; i < count && game.modelTable[Model::Key]; ++i) {
        Instance* const key = door.keys[i] = Birth3D(game.modelTable[Model::Key], "key", thread);
        if (!key) continue;
        key->flags |= InstanceFlag::BlendIcon;
        key->colour = 0x0DCA6000;
        std::fill(std::begin(key->scale), std::end(key->scale), i16(0));
        key->matrix = kart.matrix;
    }
}

void moveKey(Instance& key, const DoorObject& door, i32 number, const LVec3& kart) {
    constexpr i32 FullSize = 2560, Highest = 160;
    constexpr SVec3 Light = {-3224, 2463, 562};
    if (key.scale[0] < FullSize)
        for (i16& axis : key.scale) axis = i16(axis + perFrame(64));
    LVec3 place = key.matrix.t;
    if (place.y < kart.y + Highest) place.y += perFrame(4);
    // Several keys circle the kart at equal distances, two of them at 0 and 2048. The radius grows
    // with the size, up to 2560 / 32 = 80 units. A single key stays where the kart was when the
    // key appeared.
    if (door.keyCount > 1) {
        const auto [sine, cosine] = Math_SinCos(door.keyOrbit + number * One / door.keyCount);
        const i32 radius = key.scale[0] / 32;
        place.x = kart.x + sine * radius / One;
        place.z = kart.z + cosine * radius / One;
    }
    Instance_SetViewLights(&key, door.keyAngles, Light);
    Matrix_FromAngles(key.matrix, door.keyAngles);
    key.matrix.t = place;
}

void playKeySound(i32 frame) {
    static constexpr struct {
        i32 frame, sound, volume = 255, pitch = 128;
    } Chimes[] = {{10, Sound::Reward, 255, 118}, {15, Sound::Reward, 235, 128}, {20, Sound::Reward, 215, 138}, {25, Sound::Reward, 195, 148}, {80, Sound::Key},
                  {120, Sound::KeyOpen}};
    for (const auto& chime : Chimes)
        if (frames(chime.frame) == frame) Sound_PlayEffect(chime.sound, SoundPlain, Sound_Word(chime.volume, chime.pitch));
}

// True: the keys have been shown for long enough, so the door can open.
bool showKeys(Thread* thread, DoorObject& door, i32 count) {
    constexpr i32 Length = 120, Standing = 127;
    const Driver& driver = *Game().drivers[0];
    // keyFrame isn't reset, so this stays true for the rest of the scene and swingOpen runs on
    // each following call.
    if (door.keyFrame >= frames(Length)) return true;
    // The keys wait until the held kart has almost stopped, because they are placed at its
    // position.
    if (driver.forwardSpeed > Standing) return false;
    if (!door.keyCount) birthKeys(thread, door, count, *driver.kartInstance);
    for (i32 i = 0; i < door.keyCount; ++i)
        if (door.keys[i]) moveKey(*door.keys[i], door, i, driver.kartInstance->matrix.t);
    ++door.keyFrame;
    door.keyAngles = {0, i16(door.keyAngles.y + perFrame(64)), 0};
    door.keyOrbit = i16(door.keyOrbit + perFrame(16));
    playKeySound(door.keyFrame);
    return false;
}

void releaseKeys(DoorObject& door) {
    // Each pointer is cleared because shrinkKeys, `finish` and releaseWings all come here, and no
    // key may be released twice.
    for (Ptr<Instance>& key : door.keys) {
        Instance_Release(key);
        key = nullptr;
    }
}

void shrinkKeys(DoorObject& door) {
    static constexpr auto Sizes = Table_Of<i16>({4915, 5529, 5734, 5324, 4096, 2867, 2048, 1638, 1228, 819, 409});
    // Each size lasts frames(1) steps, which keeps the index inside the table. The keys first
    // swell to 5734, then shrink and are released, long before the wings are open.
    const i32 last = frames(i32(std::size(Sizes)));
    if (door.shrinkStep >= last) return releaseKeys(door);
    const i16 size = Sizes[door.shrinkStep / frames(1)];
    for (const Ptr<Instance> key : door.keys)
        if (key) std::fill(std::begin(key->scale), std::end(key->scale), size);
    ++door.shrinkStep;
}

void finish(DoorObject& door) {
    const DoorRule& rule = ruleOf(door);
    setBit(rule.openBit);
    setBit(rule.alsoSet);
    ApDoor_ReportOpened(Game().levelId, door.number);
    releaseKeys(door);
    CameraScript_Return(Game().cameras[0]);
    enter(callback<Driver_EnterDrivingState>);
    // Clearing Running hands the door back to followSeed and to the branch for open doors in
    // `update`.
    door.flags = u16((door.flags & ~DoorFlag::Running) | DoorFlag::Over);
    Game().stateFlags = u8(door.savedStateFlags);
}

void lookAtDoor(const Instance& instance, DoorObject& door) {
    constexpr i32 Aside = 786, Before = 1536, Above = 378, HalfTurn = 2048, Frames = 30;
    // swingOpen calls this on every step, but the camera move may start only once.
    if (door.flags & DoorFlag::CameraStarted) return;
    door.flags |= DoorFlag::CameraStarted;
    const LVec3 at = placeBy(instance, Aside, Before);
    const SVec3 angles = instance.definition ? instance.definition->angles : SVec3{};
    CameraScript_MoveTo(Game().cameras[0], {i16(at.x), i16(at.y + Above), i16(at.z)}, {i16(angles.x + HalfTurn), angles.y, angles.z}, frames(Frames));
}

void swingOpen(Instance& instance, DoorObject& door) {
    lookAtDoor(instance, door);
    // Tested before the next step, so the fully open pose is shown for one call before the scene
    // ends.
    if (door.openAngle >= Quarter) return finish(door);
    pose(instance, door, door.openAngle + perFrame(16));
    shrinkKeys(door);
}

bool isNear(const Instance& instance) {
    // 768 * 768 - 1: the kart has to be less than half the door's width from the middle. A
    // distance of exactly 768 is too far.
    constexpr i64 Limit = 589823;
    const Driver* const driver = Game().drivers[0];
    if (!driver || !driver->kartInstance) return false;
    const LVec3 middle = placeBy(instance, Width / 2, 0), &kart = driver->kartInstance->matrix.t;
    const i64 x = middle.x - kart.x, y = middle.y - kart.y, z = middle.z - kart.z;
    return x * x + y * y + z * z <= Limit;
}

void letGo() {
    GameState& game = Game();
    // Without this test, each call for an open door would put the driver into the driving state
    // again.
    if (!(game.gameMode2 & GameMode2::FreezeDoor)) return;
    game.gameMode2 &= ~GameMode2::FreezeDoor;
    enter(callback<Driver_EnterDrivingState>);
    ApLog_Print("[AP DOOR] released first-key door freeze (#51)\n");
}

// Doors that need three or four keys give no hint.
void askForKeys(i32 keys) {
    if (keys == 1) Hint_RequestOnce(Hint::OneKeyNeeded);
    if (keys == 2) Hint_RequestOnce(Hint::TwoKeysNeeded);
}

void update(Thread* thread) {
    Instance& instance = *thread->instance;
    DoorObject& door = *Thread_Object<DoorObject>(thread);
    // Comes before isOpen and orderWings, as both read the angle that may change here.
    followSeed(instance, door);
    orderWings(instance, door);
    const bool open = isOpen(door), near = isNear(instance), runs = door.flags & DoorFlag::Running;
    u32& events = Game().race.objectEventFlags;
    // A door that isn't near leaves the bit alone, so that it can't undo what another door of the
    // level has set.
    if (near) events = open ? events | NearDoor : events & ~NearDoor;
    if ((Game().gameMode2 & GameMode2::FreezePodium) || !Game().drivers[0]) return;
    // A door in its scene can already count as open, when its angle reaches Quarter. It must still
    // go on to swingOpen, or `finish` would never run.
    if (open && !runs) {
        // Waits until the camera has returned before the driver is let go and the hint appears.
        if (CameraScript_IsRunning(Game().cameras[0])) return;
        letGo();
        return Hint_RequestOnce(Hint::OpenDoor);
    }
    const i32 keys = ruleOf(door).keys;
    // Once the scene runs, the distance no longer matters, but a pause stops it.
    if ((!near && !runs) || (Game().gameMode & GameMode::AnyPause)) return;
    // The keys are only compared and not used up, so the same keys count for the next door.
    if (Game().completion.keys < keys) return askForKeys(keys);
    if (!runs) {
        door.flags |= DoorFlag::Running;
        enter(callback<Driver_EnterHeldState>);
    }
    if (showKeys(thread, door, keys)) swingOpen(instance, door);
}

void releaseWings(Thread* thread) {
    DoorObject& door = *Thread_Object<DoorObject>(thread);
    releaseKeys(door);
    Instance_Release(door.wing);
    door.wing = nullptr;
}

i32 numberOf(const Instance& instance) {
    constexpr std::size_t Prefix = 5;  // length of "door#"
    // The name may fill its array without a final zero, so the copy has one more byte. "door#5"
    // gives 5, and a name of up to five characters gives 0.
    char text[sizeof instance.name + 1] = {};
    std::memcpy(text, instance.name, sizeof instance.name);
    return std::strlen(text) > Prefix ? std::atoi(text + Prefix) : 0;
}
}  // namespace

void Door_Birth(Instance* instance) {
    Thread* const thread = LevelObject_Birth(instance, "door", sizeof(DoorObject), callback<update>);
    if (!thread) return;
    DoorObject& door = *Thread_Object<DoorObject>(thread);
    thread->destroy = callback<releaseWings>;
    instance->flags |= InstanceFlag::SceneObject;
    // Needed before the second wing is born, because the number helps to choose its model.
    door.number = i16(numberOf(*instance));
    birthSecondWing(thread, door);
    for (const Instance* const wing : {instance, door.wing.get()}) stopTextures(wing);
    if (ApHub_Access().seedLoaded)
        followSeed(*instance, door);
    else if (isOpen(door))
        pose(*instance, door, Quarter);
}

// Goes by the angle on screen and not by the progress, so a door that is still swinging counts as
// closed. An instance without a thread does, too.
bool Door_StandsOpen(const Instance& instance) {
    const Thread* const thread = instance.thread;
    return thread && thread->object.as<DoorObject>()->openAngle >= Quarter;
}

bool Door_OnCollide(Instance* instance, Thread*, CollQuery*) { return Door_StandsOpen(*instance); }
