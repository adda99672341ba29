// The scripts of scenes. In the comments, `a` to `g` are the operands in SceneCommand.
#pragma once
#include "psx/console_ptr.h"

namespace SceneOp {
enum Type : u8 {
    Animate = 0,     // plays frames `a` to `b` of the animation, `c` times; `b` -1: to the end
    Jump = 1,        // goes on with script `d`
    End = 2,         // ends the object's thread
    Spawn = 3,       // creates model `a` at the offset `b`, `c`, `f`, turned by `g`, with script `d`
    RandomJump = 4,  // jumps to script `d` with a chance of `a` in 4096
    Sound = 5,       // plays sound `a`
    StopSound = 6,   // stops sound `a`
    PlaySong = 7,    // plays song `a`
    SongVolume = 8,  // changes the song's volume to `a`, in steps of `b`
    RestartAnimation = 9,
    SetLooping = 10,    // `a` 1: Animate repeats for ever; 0: Animate repeats as often as its operand `c` says
    WaitFrames = 11,    // waits for `a` frames, at 30 a second
    CameraSpeed = 12,   // sets the camera's speed to `a`; 4096 is one point of the path in 1/30 s
    SetFlags = 13,      // sets flags `a` of the scene
    ClearFlags = 14,    // clears flags `a` of the scene
    JumpOnLevel = 15,   // jumps to script `d` if this is level `a`
    ChangeLevel = 16,   // loads level `a`
    WaitForPack = 17,   // waits until the loader has finished
    PlayTrack = 18,     // plays audio track `b` of XaCategory `a`
    WaitForTrack = 19,  // waits until no audio track plays
    WaitForFlag = 20,   // waits until the scene has one of the flags `a`
    Dark = 22,
    WaitForFade = 23,
    Fade = 24,      // fades the picture to `a` in steps of `b`
    SetField = 25,  // sets SceneField `a` to `b`
    Hide = 26,
    Show = 27,
    SetCounter = 28,  // sets the object's counter to `a`, for CountDown
    CountDown = 29,   // takes 1 off the counter; jumps to script `d` unless the counter is 0 now
    JumpOnFlag = 30,  // jumps to script `d` if the scene has one of the flags `a`
    Scale = 31,       // scales the object to `a` in steps of `b`
    EndScene = 32,
    SetEndLevel = 33,      // in an adventure, level `a` follows the scene
    CameraPoint = 34,      // moves the camera to point `a` of the path
    WaitForTimer = 35,     // waits until the scene has lasted `a` frames
    SpawnDancer = 36,      // replaces the dancer of the credits by model `a`
    JumpOnCharacter = 38,  // jumps to script `d` if player one drives character `a`
    WaitForCamera = 39,    // waits until the camera has come to the end of its path
    SetAnimation = 40,     // changes to animation `a`
    EndCredits = 41,
    SetModes = 44,  // sets bits `d` and clears bits `e` of gameMode (`a` 0), gameMode2 (1) or renderFlags (2)
    HoldCamera = 45,
    ReleaseCamera = 46,
    WaitForRelease = 47,  // waits while the camera is held
    SetVolumes = 48,      // sets the volumes: `a` effects, `b` music, `c` voices
    JumpOnSpeaker = 49,   // jumps to script `d` if this object speaks
    Count
};
}
namespace SceneField {
enum Type : i16 { Line };  // the SceneLine being spoken, -1: none
}

struct SceneCommand {
    u8 op = 0, pad = 0;
    i16 a = 0, b = 0, c = 0;
    i32 d = 0, e = 0;
    i16 f = 0, g = 0;
};
static_assert(sizeof(SceneCommand) == 20);

enum class SceneScript : i32 {
    Still,
    Animated,  // repeats the present animation for ever
    Joy,       // repeats animation 0, in which racers show their joy
    Applause,
    Cast,  // racers in the scenes before and after the adventure: they listen, and sometimes cheer, while another racer speaks
    CastSpeaks,
    CastCheers,
    AdventureCamera,
    EndingCamera,
    FinalEndingCamera,
    OtherCamera,  // camera of other scenes; the scene ends with the camera's path
    Once,         // plays the animation once, then stands still
    Count
};

struct ScriptPlace {
    // script: SceneScript; at: byte in the script. No pointer, since the game's records can only point into the console's memory.
    u16 script, at;
    friend bool operator==(ScriptPlace, ScriptPlace) = default;
};
ScriptPlace SceneScript_Start(SceneScript script);

struct ScriptCursor {
    // decodedAt: place from which `command` was unpacked; next: place of the command after `command`
    ScriptPlace at, decodedAt, next;
    SceneCommand command;
};
void CutsceneScript_Set(ScriptCursor& cursor, SceneScript script);
void CutsceneScript_Decode(ScriptCursor& cursor);  // unpacks the present command into `command`; does nothing if that is done already
void CutsceneScript_Redecode(ScriptCursor& cursor);
