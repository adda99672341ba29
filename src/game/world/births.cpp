// Births of threads that bring no model of their own.
#include "core/ids/object.h"
#include "core/settings.h"
#include "game/asks/recording.h"
#include "game/engine/driver.h"
#include "game/engine/game_globals.h"
#include "game/world/hazards/level_objects.h"

using namespace ids;

// The size shares one word with the thread's flags and its bucket, so it has to be shifted into
// its own bits before it is combined with them.
static constexpr u32 objectSize(u32 size) { return size << ThreadFlag::ObjectSizeShift; }

Thread* RingFlash_Birth(const SVec3& point) {
    Thread* const thread = Thread_Birth(objectSize(sizeof(RingFlash)) | ThreadFlag::SmallStack | Bucket::Other, RingFlash_Update, nullptr, nullptr);
    if (thread) *Thread_Object<RingFlash>(thread) = {0, point, 0};
    return thread;
}

Thread* Camera_BirthThread(RaceCamera& camera, i32 view, Driver* driver, CameraView* out) {
    Thread* const thread = Thread_Birth(ThreadFlag::SmallStack | Bucket::Camera, Camera_Update, "camera", nullptr);
    if (!thread) return nullptr;
    // This thread's instance field holds the address of the camera, not of an Instance, so it has
    // to be cast back before use.
    thread->instance = Ptr<void>(&camera).as<Instance>();
    // Clears the whole camera, so the fields below can only be set after it.
    camera = {};
    camera.view = view;
    camera.driver = driver;
    camera.out = out;
    camera.flags = CameraFlag::Reset;
    if (Recording_LeavesPads()) Globals().cameraChoice = g_settings.cameraFar;
    // With several players, both choices keep their value from the clearing above.
    if (Game().playerCount == 1) camera.farChoice = camera.farChoiceSaved = i16(Globals().cameraChoice);
    return thread;
}
