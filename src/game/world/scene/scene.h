// Scenes: the podium of a hub, and the levels that only tell something. Their objects run scripts, a camera flies along the level's path,
// and the player may skip them. What a disc lacks is left out; no scene waits for it.
#pragma once
#include "game/engine/thread.h"
#include "game/world/scene/scene_script.h"
#include "psx/fixed_blocks.h"

struct SceneState {
    i32 over;  // its objects leave
    u32 flags;
    i32 endLevel;                 // that follows, -1 none
    i32 age;                      // frames, at 30 a second
    i32 scripted;                 // it ends by its script, not with the camera's path
    i32 cameraHeld, cameraEnd;    // cameraEnd: its path is over
    i32 cameraStep, cameraSpeed;  // 32 steps from point to point of the path; 4096 as fast as intended
    u8 volumes[3];                // as the scene found them
    u8 speaker;                   // the character who speaks, from 1; 0 nobody
    SVec3 stage, stageAngles;     // where it plays
    Ptr<Thread> prize;
};
inline SceneState& Scene_State() { return FixedBlock_As<SceneState, fixed_blocks::Scene>(); }

void Scene_Begin(const SVec3& stage, const SVec3& angles);  // the karts vanish, their cameras stand
void Scene_End();                                           // by the script, by the camera or by the player
bool Scene_IsLeft();                                        // shows the button that skips it, and tells whether it is pressed

// ---- objects

struct SceneObject {
    ScriptCursor script;
    i16 frame, started;  // of its animation; started: the command has begun
    i16 repeats, waited, counter, looping;
    i16 scale, scaleStep;  // that it grows or shrinks to
    i16 line, turned;      // line: SceneLine that it says, -1 none; turned: towards who speaks
    i32 progress;          // on its path, 32 steps from point to point
};
static_assert(sizeof(SceneObject) <= 96);

struct ScenePlace {
    SVec3 position, angles, offset;  // offset: in the frame of the angles
};
// Model 0 is the scene's camera, which only runs its script. Null without the model or with a full pool.
Thread* Cutscene_BirthObject(i32 model, const char* name, const ScenePlace& place, i32 yaw, SceneScript script);
void Cutscene_BirthIntroObject(Instance* instance);  // of the level
void SceneObject_Update(Thread* thread);
void ScenePath_Update(SceneObject& object, Instance& instance);  // some models go along a path of the level

enum class SceneStep { GoOn, Stay, Jumped, Rest };  // Rest: on with the next command in the next frame
SceneStep SceneScript_StepCommand(SceneObject& object, Thread& thread);
void SceneScript_Step(SceneObject& object, Thread& thread);  // until a command waits

// ---- levels

void Cutscene_StartIntroCamera();  // of a level that is a scene
bool BoxIntro_IsRunning();         // on the first level, which leads on by itself where the disc has no box
void SceneCamera_Birth();
void SceneCamera_Update(Thread* thread);
