// The camera of one player view: the object of its camera thread.
#pragma once
#include "game/engine/fixed_math.h"
#include "game/engine/frame_rate.h"
#include "game/engine/motion.h"

struct CameraView;
struct Driver;
struct Thread;

struct RaceCamera {
    i32 view;
    i16 farChoice, farChoiceSaved;
    ConsolePtr<void> zone;  // camera zone in force
    u32 flags;              // CameraFlag
    Ptr<Driver> driver;
    Ptr<CameraView> out;
    ConsolePtr<LevelBlock> ground;  // under the camera

    u32 visFlags;                                // 0x20 nodeBits are valid, 0x1000 without 0x4000 instances are chosen by bits
    ViewLists lists;                             // what the view sees
    ConsolePtr<ConsolePtr<Instance>> instances;  // instances of the level to draw, 0 ends
    u32 visSource[3];                            // of the lists' last contents

    i16 mode, previousMode;  // rule of the zone
    i16 groundFound, speedFilter, pitchFilter, zoomBudget, zoom, blendFrames, groundBlendFrames, pad82;
    SVec3 blendOffset;                  // to the pose before the last change of mode
    i16 rollFilter, groundLift, pad94;  // groundLift: how far the ground has raised the camera
    union {                             // by the rule
        struct {
            SVec3 start, end;
            i32 speed, progress;  // a frame, and from the start
        } rail;
        struct {
            SVec3 eye, target;
            i16 weight, pad14;
            i32 words[3];
        } follow;  // offsets in the kart's frame; weight 0-256
        struct {
            SVec3 position, angles;
        } fixed;
        struct {
            i16 height, yaw;
            bool withKart;  // turns with it
        } overhead;
        struct {
            OrbitMotion motion;
            bool reversed;
        } orbit;
        struct {
            PathMotion motion;
            i32 speed;
        } path;
        i32 words[9];
    };
    LVec3 lastTarget;
    SVec3 scriptPosition, scriptAngles;  // of a scripted move
    i16 scriptFrames, scriptBlend;       // blend 4096: at the start
    i16 introFrame, introFrames;         // of what is shown before the lights
    LVec3 wallShift;                     // x 256: how far walls have moved the camera
    u8 spare[44];
};
static_assert(sizeof(RaceCamera) == 220);

// Answered in game/world/camera/race_camera.cpp
Thread* Camera_BirthThread(RaceCamera& camera, i32 view, Driver* driver, CameraView* out);  // the thread's instance is the camera
void Camera_Update(Thread* thread);
inline i32 Camera_BlendFrames() { return frames(8); }  // over which a change is spread
