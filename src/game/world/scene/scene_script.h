// The scripts of scenes: what an object of a scene does, one command after the other. They are carried with the program as packed bytes,
// and name each other by number.
#pragma once
#include "psx/console_ptr.h"

namespace SceneOp {
enum Type : u8 {
    Animate = 0,           // frames a to b of the animation, c times; b -1: to its end
    Jump = 1,              // to the script d
    End = 2,               // the object leaves
    Spawn = 3,             // a model a at b, c, f from here, turned by g, with the script d
    RandomJump = 4,        // to the script d in a of 4096 cases
    Sound = 5,             // a
    StopSound = 6,         // a
    PlaySong = 7,          // a
    SongVolume = 8,        // a, in steps of b
    RestartAnimation = 9,  // from its first frame
    SetLooping = 10,       // a: animations go around until the flag a of the scene is set
    WaitFrames = 11,       // a, at 30 a second
    CameraSpeed = 12,      // a, 4096 is one point of the path a frame
    SetFlags = 13,         // a: of the scene
    ClearFlags = 14,
    JumpOnLevel = 15,   // to the script d on level a
    ChangeLevel = 16,   // a
    WaitForPack = 17,   // until the loader has nothing to do
    PlayTrack = 18,     // a category, b index
    WaitForTrack = 19,  // until the stream is silent
    WaitForFlag = 20,   // a
    Dark = 22,
    WaitForFade = 23,
    Fade = 24,        // to a in steps of b
    SetField = 25,    // SceneField a to b
    Hide = 26,        // the object
    Show = 27,        //
    SetCounter = 28,  // a
    CountDown = 29,   // to the script d while something is left of the counter
    JumpOnFlag = 30,  // to the script d when the scene has the flag a
    Scale = 31,       // to a in steps of b
    EndScene = 32,
    SetEndLevel = 33,      // a: what follows the scene
    CameraPoint = 34,      // a: of the path
    WaitForTimer = 35,     // until the scene is a frames old
    SpawnDancer = 36,      // model a
    JumpOnCharacter = 38,  // to the script d when player one drives the character a
    WaitForCamera = 39,    // until its path ends
    SetAnimation = 40,     // a
    EndCredits = 41,
    SetModes = 44,        // of mode word a: sets d, clears e
    HoldCamera = 45,      //
    ReleaseCamera = 46,   //
    WaitForRelease = 47,  // of the camera
    SetVolumes = 48,      // a effects, b music, c voices
    JumpOnSpeaker = 49,   // to the script d when the object is who speaks
    Count
};
}
namespace SceneField {
enum Type : i16 { Line };  // what is said: a SceneLine, -1 nothing
}

struct SceneCommand {
    u8 op = 0, pad = 0;
    i16 a = 0, b = 0, c = 0;
    i32 d = 0, e = 0;
    i16 f = 0, g = 0;
};
static_assert(sizeof(SceneCommand) == 20);

enum class SceneScript : i32 {
    Still,     // the first picture of whatever it is
    Animated,  // its animation, again and again
    Joy,       // of the winner
    Applause,
    Cast,  // of the scenes before and after the adventure: they listen
    CastSpeaks,
    CastCheers,
    AdventureCamera,
    EndingCamera,
    FinalEndingCamera,
    OtherCamera,  // of levels without a script of their own
    Once,         // its animation, and then it stands still
    Count
};

struct ScriptPlace {
    u16 script, at;  // SceneScript and a byte of it: records can't point into the program
    friend bool operator==(ScriptPlace, ScriptPlace) = default;
};
ScriptPlace SceneScript_Start(SceneScript script);  // the first one for a number that is none

struct ScriptCursor {
    ScriptPlace at, decodedAt, next;  // the command, the one that was decoded last, and the one behind it
    SceneCommand command;
};
void CutsceneScript_Set(ScriptCursor& cursor, SceneScript script);
void CutsceneScript_Decode(ScriptCursor& cursor);    // unless that command is decoded already
void CutsceneScript_Redecode(ScriptCursor& cursor);  // in any case
