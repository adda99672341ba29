// The objects of scenes: their creation, movement and speech.
#include "core/ids/icon.h"
#include "core/ids/level.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "game/engine/fixed_math.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/font.h"
#include "game/engine/picture/menu_box.h"
#include "game/engine/picture/wrapped_text.h"
#include "game/engine/transform.h"
#include "game/engine/whole_frame.h"
#include "game/world/hazards/level_objects.h"
#include "game/world/scene/scene.h"
#include "game/world/scene/scene_lines.h"
#include "game/world/weapons/weapon_birth.h"

#include <algorithm>

using namespace ids;

namespace {
constexpr i32 One = 4096;

// None of these is the bucket that `turnToSpeaker` searches, so objects created by
// `Cutscene_BirthObject` are not found as speakers.
u32 bucketOf(i32 model) {
    if (model == Model::SceneKart6 || model == Model::SceneKart7) return Bucket::HintMask;
    return model >= Model::SceneKart0 && model <= Model::SceneKart3 ? Bucket::Ghost : Bucket::Other;
}

// Different start frames keep the objects from moving in step.
i32 randomFrame(const Instance& instance) {
    u32& seed = Globals().menuRngValue;
    seed = u16(seed * 25173 + 13849);
    // Takes 12 bits of the seed as a fraction of 4096, so the result stays below the frame count:
    // 60 frames and the value 2048 give frame 30.
    return Instance_GetAnimFrameCount(&instance, 0) * i32(seed >> 2 & (One - 1)) / One;
}

void begin(Thread& thread, SceneScript script) {
    SceneObject& object = *Thread_Object<SceneObject>(&thread);
    object = {};
    object.line = -1;
    if (thread.instance) object.frame = i16(randomFrame(*thread.instance));
    CutsceneScript_Set(object.script, script);
}

// The offset is turned by the angles of the place alone; `yaw` turns only the object itself.
// Objects around one place thus keep their arrangement whichever way each of them faces.
void put(Instance& instance, const ScenePlace& place, i32 yaw) {
    Matrix frame;
    Matrix_FromAngles(frame, place.angles);
    LVec3 offset;
    Vec_Rotate32By({place.offset.x, place.offset.y, place.offset.z}, offset, frame);
    // A full turn is 4096, so 4000 + 200 wraps to 104.
    Matrix_FromAngles(instance.matrix, {place.angles.x, i16((place.angles.y + yaw) & 4095), place.angles.z});
    instance.matrix.t = {place.position.x + offset.x, place.position.y + offset.y, place.position.z + offset.z};
}

void easeScale(SceneObject& object, Instance& instance) {
    // A step of 0 means that no change of scale is under way. It is set back to 0 at the goal, so
    // later updates leave the scale alone.
    if (!object.scaleStep) return;
    const i32 scale = Math_StepToward(object.scale, instance.scale[0], object.scaleStep);
    Instance_SetScale(instance, scale);
    if (scale == object.scale) object.scaleStep = 0;
}

void showFrame(const SceneObject& object, Instance& instance) {
    const i32 last = std::max(Instance_GetAnimFrameCount(&instance, instance.animIndex) - 1, 0);
    // Interpolated animations store two pictures for each frame of the script: frame 5 shows
    // picture 10 or 11, depending on whether the game's frame count is odd or even.
    const i32 frame = Anim_IsInterpolated(&instance) ? 2 * object.frame + !(Game().frameCount & 1) : object.frame;
    instance.animFrame = i16(std::clamp(frame, 0, last));
}

// The listeners turn towards the speaker, but not so far that the player no longer sees their faces.
void turnToSpeaker(SceneObject& object, Instance& instance) {
    constexpr i32 Farthest = 640, Step = 24, HalfTurn = 2048;
    // The scene's speaker is stored as the character's number plus 1, so that 0 can mean nobody.
    const i32 speaker = Model::Intro0 + Scene_State().speaker - 1, own = instance.model ? instance.model->id : i32(Model::None);
    if (!instance.definition || own < Model::Intro0 || own >= Model::Intro0 + CharacterCount) return;
    const i16 rest = instance.definition->angles.y;
    // 0 is the angle at which the level placed the racer. The cast turns back to it when nobody
    // speaks, and the speaker does so too, since the search skips the racer itself.
    i32 wanted = 0;
    for (const Thread* other = Game().threadBuckets[Bucket::LevelObject].first; other && Scene_State().speaker; other = other->sibling) {
        if (other->modelIndex != speaker || !other->instance || other->instance == &instance) continue;
        const LVec3 &to = other->instance->matrix.t, &from = instance.matrix.t;
        // The difference is brought into -2048 to 2047 before it is limited: 4000 becomes -96, a
        // small turn the other way. Limiting 4000 directly would give 640 in the wrong direction.
        wanted = std::clamp<i32>(((Math_Atan2(to.x - from.x, to.z - from.z) - rest + HalfTurn) & (2 * HalfTurn - 1)) - HalfTurn, -Farthest, Farthest);
    }
    const i32 turned = Math_StepToward(wanted, object.turned, perFrame(Step));
    if (turned == object.turned) return;
    object.turned = i16(turned);
    Matrix_FromAngles(instance.matrix, {instance.definition->angles.x, i16((rest + turned) & 4095), instance.definition->angles.z});
}

constexpr i32 StepsAPoint = 32;

// Moves the object evenly between the points of its path, 32 steps for each stretch. `progress` is
// kept in the object, so the walk goes on from there in the next update.
void goSmoothly(SceneObject& object, Instance& instance, bool staysAtEnd) {
    const LevelPathView path = Level_Path(LevelObject_Digit(instance));
    if (path.count < 2) return;
    const i32 last = path.count - 1;
    object.progress += Game().frameTicks;
    // An object that stays stops at step (last - 1) * 32, the point before the last: with 10
    // points that is step 256, point 8. Others start again from the first point once they reach
    // the last.
    if (staysAtEnd)
        object.progress = std::min(object.progress, (last - 1) * StepsAPoint);
    else if (object.progress >= last * StepsAPoint)
        object.progress = 0;
    const i32 point = object.progress / StepsAPoint, t = object.progress % StepsAPoint;
    const SVec3 from = path.point(point, 3), to = path.point(std::min(point + 1, last), 3);
    const i32 x = to.x - from.x, y = to.y - from.y, z = to.z - from.z;
    const SVec3 own = instance.definition ? instance.definition->angles : SVec3{};
    // Walkers face along the present stretch, in addition to the angle the level gave them;
    // objects that stay keep their rotation.
    if (point < last && !staysAtEnd) Matrix_FromAngles(instance.matrix, {own.x, i16((own.y + Math_Atan2(x, z)) & 4095), own.z});
    // From 100 to 164 with `t` 8 the object stands at 100 + 64 * 8 / 32 = 116.
    instance.matrix.t = {from.x + x * t / StepsAPoint, from.y + y * t / StepsAPoint, from.z + z * t / StepsAPoint};
}

void goByPoints(SceneObject& object, Instance& instance) {
    const LevelPathView path = Level_AnglePath(LevelObject_Digit(instance));
    if (!path.count) return;
    // Each point lasts 32 steps with nothing in between, and the path repeats: 3 points make a
    // round of 96 steps.
    object.progress = (object.progress + Game().frameTicks) % (path.count * StepsAPoint);
    const i32 point = object.progress / StepsAPoint;
    const SVec3 at = path.point(point, 6);
    Matrix_FromAngles(instance.matrix, path.angles(point));
    instance.matrix.t = {at.x, at.y, at.z};
}

void goWithAnimation(Instance& instance) {
    const LevelPathView path = Level_Path(0);
    if (!path.count) return;
    // The frame shown is the step on the path, so movement and animation cannot drift apart.
    // Interpolated frames are halved first: picture 90 is step 45, which is point 1 and `t` 13.
    // This undoes the doubling in `showFrame`, which has to run before.
    const i32 last = path.count - 1, step = std::clamp(instance.animFrame / (1 + Anim_IsInterpolated(&instance)), 0, last * StepsAPoint);
    const i32 t = step % StepsAPoint;
    const SVec3 from = path.point(step / StepsAPoint, 3), to = path.point(std::min(step / StepsAPoint + 1, last), 3);
    const auto between = [t](i32 a, i32 b) { return a + (b - a) * t / StepsAPoint; };
    instance.matrix.t = {between(from.x, to.x), between(from.y, to.y), between(from.z, to.z)};
}

void drawLine(i32 line) {
    constexpr i32 Width = 460, Left = 26, Top = 172, Border = 6;
    const char* const text = SceneLine_Text(line);
    if (!text) return;
    // The text comes first because only drawing it tells how high the box must be.
    const i32 height = Font_DrawWrapped(text, Left + Width / 2, Top, Width, Font::Small, TextColour::AlignCentre | TextColour::White);
    Menu_DrawBox({Left - Border, Top - Border, Width + 2 * Border, i16(height + 2 * Border)}, 0, Game().textOtEntry);
}
}  // namespace

// Creates an object that belongs to the scene and starts its script. Returns null if the thread or
// instance could not be made, so callers must test the result.
Thread* Cutscene_BirthObject(i32 model, const char* name, const ScenePlace& place, i32 yaw, SceneScript script) {
    constexpr u32 Size = u32(sizeof(SceneObject)), SceneScale = 10240, KartScale = 6400;
    constexpr i8 Nearer = -4;
    // Model 0 asks for a thread without an instance, which only runs a script, as the scene's
    // camera object does.
    if (!model) {
        Thread* const camera =
            Thread_Birth(Size << ThreadFlag::ObjectSizeShift | ThreadFlag::MediumStack | Bucket::Camera, callback<SceneObject_Update>, name, nullptr);
        if (camera) begin(*camera, script);
        return camera;
    }
    Instance* const instance = BirthWithThread(model, name, ThreadFlag::MediumStack, bucketOf(model), callback<SceneObject_Update>, Size, nullptr);
    if (!instance) return nullptr;
    // `SceneObject_Update` also takes this callback as the sign that the object belongs to the
    // scene and has to end with it.
    instance->thread->destroy = callback<Instance_ReleaseWithThread>;
    put(*instance, place, yaw);
    const i32 level = Game().levelId;
    const bool isKart = instance->model->id != model;  // a kart takes the place of a racer on foot whom the disc lacks
    // In the logo level the parts keep the scale they were created with.
    if (level != Level::Logo) Instance_SetScale(*instance, isKart ? KartScale : SceneScale);
    if (level >= Level::PrismHollow && level <= Level::IronspireKeep) {  // scenes in hubs are podiums, where the racers are drawn in front of the steps
        instance->otBiasNear = i8(instance->otBiasNear + Nearer);
        instance->otBiasFar = i8(instance->otBiasFar + Nearer);
    }
    begin(*instance->thread, script);
    return instance->thread;
}

// Gives a script to an instance that the level itself has placed. No `destroy` is set, so
// `SceneObject_Update` lets it stay when the scene is over.
void Cutscene_BirthIntroObject(Instance* instance) {
    constexpr u32 Flags = u32(sizeof(SceneObject)) << ThreadFlag::ObjectSizeShift | ThreadFlag::MediumStack | Bucket::LevelObject;
    // An instance that already has a thread keeps it; a second one would run beside the first.
    if (instance->thread) return;
    Thread* const thread = Thread_Birth(Flags, callback<SceneObject_Update>, "introguy", nullptr);
    if (!thread) return;
    thread->instance = instance;
    // `turnToSpeaker` finds the speaker by this number.
    thread->modelIndex = instance->model ? instance->model->id : i16(Model::None);
    instance->thread = thread;
    const bool cast = thread->modelIndex >= Model::Intro0 && thread->modelIndex < Model::Intro0 + CharacterCount;
    // Must come after the instance is linked, because `begin` reads the frame count from it.
    begin(*thread, cast ? SceneScript::Cast : SceneScript::Animated);
    if (Game().levelId == Level::Intro33) instance->flags |= InstanceFlag::Reflection;
}

// The model alone decides how an object travels; models not named here stay where they were put.
void ScenePath_Update(SceneObject& object, Instance& instance) {
    constexpr i32 Walker = Model::Intro0 + 11, Rider0 = Model::Intro0 + 12, Rider1 = Model::Intro0 + 13;
    switch (instance.model ? instance.model->id : i32(Model::None)) {
    case Walker: return goSmoothly(object, instance, false);
    case Model::ScenePath223: return goSmoothly(object, instance, true);
    case Model::ScenePath209: return goWithAnimation(instance);
    case Rider0:
    case Rider1:
    case Model::ScenePath218:
    case Model::ScenePath219: return goByPoints(object, instance);
    default: return;
    }
}

void SceneObject_Update(Thread* thread) {
    SceneObject& object = *Thread_Object<SceneObject>(thread);
    if (Scene_State().over) {
        if (thread->destroy || !thread->instance) thread->flags |= ThreadFlag::Dead;  // only the scene's own objects end; those of the level stay
        return;
    }
    // Scripts count their waits at 30 a second, so they advance on whole frames only, while the
    // movement below runs in every update.
    if (isWholeFrame()) SceneScript_Step(object, *thread);
    if (Instance* const instance = thread->instance) {
        easeScale(object, *instance);
        // The order matters: `goWithAnimation` reads the frame set here, and an object that
        // follows a path may replace the rotation from `turnToSpeaker`.
        showFrame(object, *instance);
        turnToSpeaker(object, *instance);
        ScenePath_Update(object, *instance);
    }
    // An open menu hides the sentence, but the script goes on.
    if (object.line >= 0 && !Globals().activeMenu) drawLine(object.line);
}
