// The scripts of scenes: the actions of an object, one command after the other. They are part of the program, as packed bytes, and refer to each
// other by number. The comments name the operands of SceneCommand.
#pragma once
#include "psx/console_ptr.h"

namespace SceneOp {
enum Type : u8 {
    Animate = 0,           // frames a to b of the animation, c times; b -1: to the end
    Jump = 1,              // to script d
    End = 2,               // removes the object
    Spawn = 3,             // a model a at the offset b, c, f, turned by g, with script d
    RandomJump = 4,        // to script d in a of 4096 cases
    Sound = 5,             // sound a
    StopSound = 6,         // sound a
    PlaySong = 7,          // song a
    SongVolume = 8,        // volume a, in steps of b
    RestartAnimation = 9,  // begins again with the first frame
    SetLooping = 10,       // a 1: Animate repeats for ever; 0: Animate repeats as often as its operand c says
    WaitFrames = 11,       // a frames, at 30 a second
    CameraSpeed = 12,      // speed a; 4096 is one point of the path in 1/30 s
    SetFlags = 13,         // flags a of the scene
    ClearFlags = 14,
    JumpOnLevel = 15,   // to script d if this is level a
    ChangeLevel = 16,   // to level a
    WaitForPack = 17,   // until the loader has finished
    PlayTrack = 18,     // category a, index b
    WaitForTrack = 19,  // until the stream has ended
    WaitForFlag = 20,   // until the scene has flag a
    Dark = 22,
    WaitForFade = 23,
    Fade = 24,        // to a in steps of b
    SetField = 25,    // sets SceneField a to b
    Hide = 26,        // hides the object
    Show = 27,        // shows the object
    SetCounter = 28,  // to a
    CountDown = 29,   // takes 1 off the counter; to script d unless it is 0
    JumpOnFlag = 30,  // to script d if the scene has flag a
    Scale = 31,       // to a in steps of b
    EndScene = 32,
    SetEndLevel = 33,      // level a follows the scene
    CameraPoint = 34,      // to point a of the path
    WaitForTimer = 35,     // until the scene has lasted a frames
    SpawnDancer = 36,      // with model a
    JumpOnCharacter = 38,  // to script d if player one drives character a
    WaitForCamera = 39,    // until the camera's path ends
    SetAnimation = 40,     // animation a
    EndCredits = 41,
    SetModes = 44,  // mode word a: sets bits d, clears bits e
    HoldCamera = 45,
    ReleaseCamera = 46,
    WaitForRelease = 47,  // until ReleaseCamera
    SetVolumes = 48,      // a effects, b music, c voices
    JumpOnSpeaker = 49,   // to script d if this object speaks
    Count
};
}
namespace SceneField {
enum Type : i16 { Line };  // Line: the SceneLine being spoken, -1 none
}

struct SceneCommand {
    u8 op = 0, pad = 0;
    i16 a = 0, b = 0, c = 0;
    i32 d = 0, e = 0;
    i16 f = 0, g = 0;
};
static_assert(sizeof(SceneCommand) == 20);

enum class SceneScript : i32 {
    Still,     // shows the first frame
    Animated,  // repeats the animation
    Joy,       // for the winner
    Applause,
    Cast,  // listeners in the scenes before and after the adventure
    CastSpeaks,
    CastCheers,
    AdventureCamera,
    EndingCamera,
    FinalEndingCamera,
    OtherCamera,  // for levels without a script of their own
    Once,         // plays the animation once, then stands still
    Count
};

struct ScriptPlace {
    u16 script, at;  // script: SceneScript, at: byte in the script; records can't point into the program
    friend bool operator==(ScriptPlace, ScriptPlace) = default;
};
ScriptPlace SceneScript_Start(SceneScript script);  // an unknown number gives the first script

struct ScriptCursor {
    ScriptPlace at, decodedAt, next;  // present command, last decoded command, next command
    SceneCommand command;
};
void CutsceneScript_Set(ScriptCursor& cursor, SceneScript script);
void CutsceneScript_Decode(ScriptCursor& cursor);    // does nothing if the command is decoded already
void CutsceneScript_Redecode(ScriptCursor& cursor);  // decodes the command again
