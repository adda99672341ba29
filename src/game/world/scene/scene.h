// Scenes: the podium of a hub, and levels that tell a story.
#pragma once
#include "game/engine/thread.h"
#include "game/world/scene/scene_script.h"
#include "psx/fixed_blocks.h"

struct SceneState {
    i32 over;  // 1: the scene has ended, and its threads end themselves
    u32 flags;
    i32 endLevel;                 // level that follows the scene in an adventure, -1: not chosen by the script
    i32 age;                      // frames since the scene began, at 30 a second
    i32 scripted;                 // 1: a script decides when the scene ends
    i32 cameraHeld, cameraEnd;    // cameraEnd: the camera is at the end of its path
    i32 cameraStep, cameraSpeed;  // cameraStep: place on the path, 32 steps from point to point; cameraSpeed: 4096 is normal
    u8 speaker;                   // character id plus 1; 0: nobody
    SVec3 stage, stageAngles;     // origin and axes for the offsets of the scene's objects
    Ptr<Thread> prize;
};
inline SceneState& Scene_State() { return FixedBlock_As<SceneState, fixed_blocks::Scene>(); }

void Scene_Begin(const SVec3& stage, const SVec3& angles);  // begins a scene at this place: hides the karts and stops their cameras
void Scene_End();                                           // loads the next level, or lets the player drive on in the hub
bool Scene_IsLeft();                                        // shows the button that skips the scene; true if the player skips the scene

struct SceneObject {
    ScriptCursor script;
    i16 frame, started;  // frame: of the animation; started: 1 while the command Animate runs
    i16 repeats, waited, counter, looping;
    i16 scale, scaleStep;  // the object approaches `scale` by `scaleStep` in each frame; scaleStep 0: no change of size
    i16 line, turned;      // line: SceneLine being spoken, -1 none; turned: angle by which the object has turned towards the speaker
    i32 progress;          // position on the path, 32 steps from point to point
};
static_assert(sizeof(SceneObject) <= 96);

struct ScenePlace {
    SVec3 position, angles, offset;  // offset: turned by `angles`, then added to `position`
};
// model: 0 for an object without a picture. Null: the model is missing or a pool is empty.
Thread* Cutscene_BirthObject(i32 model, const char* name, const ScenePlace& place, i32 yaw, SceneScript script);
void Cutscene_BirthIntroObject(Instance* instance);  // lets an object that belongs to the level take part in the scene
void SceneObject_Update(Thread* thread);
void ScenePath_Update(SceneObject& object, Instance& instance);  // call in each frame; moves the object if its model follows a path of the level

// Stay: the same command runs again in the next frame; Jumped: the command has chosen its successor; Rest: the next command runs in the next frame
enum class SceneStep { GoOn, Stay, Jumped, Rest };
SceneStep SceneScript_StepCommand(SceneObject& object, Thread& thread);
void SceneScript_Step(SceneObject& object, Thread& thread);  // runs the object's script up to the next command that has to wait; call 30 times a second

void Cutscene_StartIntroCamera();  // starts the whole scene, despite the name; call when a level that is a scene begins
bool BoxIntro_IsRunning();         // true while the opening scene with the box runs; false if the disc lacks the box
void SceneCamera_Birth();
void SceneCamera_Update(Thread* thread);
