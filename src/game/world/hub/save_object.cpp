/*
 * Runs a hub's save point: it waits until the player's kart stands still nearby, opens the save
 * menu, and shows the result afterwards. The update takes SaveObject through its stages, from
 * Waiting to Choosing to Done, and back to Waiting when the kart leaves. askWhere holds the kart,
 * hides the HUD and moves the camera, and goOn undoes all three once the menu has closed. The
 * visible beam is a separate instance that the object's thread owns and releases.
 */
#include "game/world/hub/save_object.h"

#include "core/ids/game_mode.h"
#include "core/ids/icon.h"
#include "core/ids/kart.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "core/ids/progress.h"
#include "core/ids/sound.h"
#include "core/ids/text.h"
#include "game/asks/menus.h"
#include "game/engine/cards/progress.h"
#include "game/engine/driver.h"
#include "game/engine/fixed_math.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/font.h"
#include "game/engine/sound/sound.h"
#include "game/engine/transform.h"
#include "game/world/camera/camera_place.h"
#include "game/world/camera/camera_script.h"
#include "game/world/hazards/level_objects.h"
#include "game/world/kart/kart_states.h"
#include "game/world/scene/mask_hint.h"

#include <algorithm>

using namespace ids;

namespace {
enum class Stage : u8 {
    Waiting,   // until the player's kart has stopped near the object
    Choosing,  // the save point's menu is open
    Done       // until the kart has left
};

struct SaveObject {
    Ptr<Instance> scan;  // the save point's beam; the object itself is hidden
    i16 wait;            // frames for which the kart still has to stand, or for which the result is still shown
    Stage stage;
    u8 pad7;
};
static_assert(sizeof(SaveObject) == 8);

i32 waitFrames() { return frames(15); }

i64 distanceSquared(const Instance& instance, const Driver& driver) {
    const LVec3& at = instance.matrix.t;
    const i64 x = (driver.position.x >> 8) - at.x, y = (driver.position.y >> 8) - at.y, z = (driver.position.z >> 8) - at.z;
    return x * x + y * y + z * z;
}

// distance: square of the kart's distance.
void playSweep(Instance& scan, i64 distance) {
    constexpr i32 Near = 601, Far = 11999, Full = 255;
    // One step per update; the sound is due only when the sweep starts over, once per round of the
    // animation.
    scan.animFrame = i16(scan.animFrame + 1);
    if (scan.animFrame < Instance_GetAnimFrameCount(&scan, 0)) return;
    scan.animFrame = 0;
    const i32 heard = i32(Math_SquareRoot(u32(std::min<i64>(distance, 0x7FFFFFFF)))) * 3;
    // The volume falls evenly from 255 to 1 and is 0 past Far. A `heard` of 6000 gives 255 - 255 *
    // 2700 / 5700 = 255 - 120 = 135.
    const i32 volume = heard <= Near ? Full : heard > Far ? 0 : Full - Full * (heard / 2 - 300) / 5700;
    if (volume > 0) Sound_PlayEffect(Sound::SaveObject, SoundRetrigger, Sound_Word(volume));
}

void lookAt(const Instance& scan, const Driver& driver) {
    constexpr i32 Frames = 30, Away = 900, Above = 420, Middle = 180;
    const LVec3 &at = scan.matrix.t, &kart = driver.position;
    // At least 1, since a kart exactly at the beam would otherwise cause a division by 0. With x =
    // 300, z = 400 and a distance of 500, the camera goes 540 and 720 away from the beam, on the
    // kart's side.
    const i32 x = (kart.x >> 8) - at.x, z = (kart.z >> 8) - at.z, distance = std::max(Math_LengthFixed(x, 0, z), 1);
    const LVec3 eye = {at.x + x * Away / distance, at.y + Above, at.z + z * Away / distance};
    CameraScript_MoveTo(Game().cameras[0], {i16(eye.x), i16(eye.y), i16(eye.z)}, Camera_AnglesAlong({eye.x - at.x, Above - Middle, eye.z - at.z}),
                        frames(Frames));
}

void askWhere(SaveObject& object) {
    object.stage = Stage::Choosing;
    Game().stateFlags &= u8(~StateFlag::HudShown);
    GameGlobals& g = Globals();
    Progress_Adventure().hubLevel = i16(Game().levelId);
    if (Progress_Adventure().character < 0) Progress_Adventure().character = i16(g.characterIds[0]);  // without a character the adventure counts as empty
    Game().drivers[0]->steps[DriverSlot::EnterState] = callback<Driver_EnterHeldState>;
    if (object.scan) lookAt(*object.scan, *Game().drivers[0]);
    LoadSaveScreen_OpenToSave();
}

void goOn(SaveObject& object) {
    constexpr i16 ResultFrames = 90;
    object.stage = Stage::Done;
    object.wait = frames(ResultFrames);
    Game().stateFlags |= StateFlag::HudShown;
    CameraScript_Return(Game().cameras[0]);
    Game().drivers[0]->steps[DriverSlot::EnterState] = callback<Driver_EnterDrivingState>;
}

void tellResult(SaveObject& object) {
    const GameGlobals& g = Globals();
    const i32 result = LoadSave_Result();
    if (result == SaveResult::None || object.wait <= 0) return;
    // The time runs only once the card is ready, so "Saving" stays for as long as the card needs.
    if (g.memcardReady) --object.wait;
    const bool failed = result == SaveResult::Refused || (g.memcardReady && !g.saveStored);
    const char* const text = failed ? "The Adventure was not saved" : g.memcardReady ? "Adventure saved" : "Saving";
    constexpr i32 BesideMap = 180, AboveMap = 120;  // the text about a failure is too long to stand beside the map
    Font_DrawString(text, 256, failed ? AboveMap : BesideMap, Font::Big, TextColour::AlignCentre | (failed ? TextColour::Red : TextColour::White));
}

void update(Thread* thread) {
    // 768 * 768 is 0x90000, so the kart counts as near when it is less than 768 units away.
    constexpr i64 Reach = 0x8FFFF;
    constexpr i32 Standing = 127;
    SaveObject& object = *Thread_Object<SaveObject>(thread);
    const GameState& game = Game();
    const Driver* const driver = game.drivers[0];
    if (!driver || (game.gameMode & GameMode::AnyPause) || (game.gameMode2 & GameMode2::FreezePodium)) return;
    const i64 distance = distanceSquared(*thread->instance, *driver);
    if (object.scan) playSweep(*object.scan, distance);
    // Comes before the distance check, so an open menu still ends in goOn, which gives back the
    // HUD, the camera and the control of the kart.
    if (object.stage == Stage::Choosing) {
        if (!Globals().activeMenu) goOn(object);
        return;
    }
    // Only this leads from Done back to Waiting, so the menu doesn't open again while the kart
    // stays.
    if (distance > Reach || Globals().loadStep != LoadStep::None) {
        object.stage = Stage::Waiting;
        object.wait = i16(waitFrames());
        return;
    }
    if (object.stage == Stage::Done) return tellResult(object);
    if (!HintSequence_IsIdle()) return;
    Hint_RequestOnce(Hint::SavePoint);
    // A kart that rolls faster than Standing starts the wait again. A wait of 15 opens the menu at
    // the sixteenth standing update, since the count has to fall below 0.
    if (std::abs(driver->forwardSpeed) > Standing)
        object.wait = i16(waitFrames());
    else if (--object.wait < 0)
        askWhere(object);
}

void releaseScan(Thread* thread) {
    SaveObject& object = *Thread_Object<SaveObject>(thread);
    Instance_Release(object.scan);
    object.scan = nullptr;
}

Instance* birthScan(Thread* thread) {
    constexpr i8 Behind = -8;
    const LevelPathView path = Level_AnglePath(0);
    ModelRecord* const model = Game().modelTable[Model::Scan];
    // Without the path or the model there is no beam, and the save point works all the same, since
    // playSweep and lookAt are called only with a beam.
    Instance* const scan = path.count && model ? Birth3D(model, "scan", thread) : nullptr;
    if (!scan) return nullptr;
    const SVec3 place = path.point(0, 6);
    Matrix_FromAngles(scan->matrix, path.angles(0));
    scan->matrix.t = {place.x, place.y, place.z};
    scan->otBiasNear = Behind;
    return scan;
}
}  // namespace

void SaveObject_Birth(Instance* instance) {
    // Hidden before the check of the mode, so that the object is unseen on tracks as well.
    instance->flags |= InstanceFlag::Hidden;
    if (!(Game().gameMode & GameMode::Hub)) return;  // on a track made from a hub nothing can be saved
    Thread* const thread = LevelObject_Birth(instance, "saveobj", sizeof(SaveObject), callback<update>);
    if (!thread) return;
    thread->destroy = callback<releaseScan>;
    SaveObject& object = *Thread_Object<SaveObject>(thread);
    object.wait = i16(waitFrames());
    object.scan = birthScan(thread);
}
