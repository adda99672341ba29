// The camera of a player's view.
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
    ConsolePtr<void> zone;  // camera zone of the level that moves the camera while `CameraFlag::PathFlight` is set; null: none
    u32 flags;              // bits of CameraFlag
    Ptr<Driver> driver;
    Ptr<CameraView> out;
    ConsolePtr<LevelBlock> ground;  // block of the ground under the camera, null none

    u32 visFlags;                                // unused
    ViewLists lists;                             // unused
    ConsolePtr<ConsolePtr<Instance>> instances;  // a 0 ends the list
    u32 visSource[3];                            // by kind of list: console address of the level's visibility list that was copied last for this view

    i16 mode, previousMode;  // CameraMode, now and in the last frame
    i16 groundFound, speedFilter, pitchFilter, zoomBudget, zoom, blendFrames, groundBlendFrames;
    i16 kartYaw;        // direction of the kart in the last frame
    SVec3 blendOffset;  // for a smooth change to the chase camera: way from the new position to the old one
    // groundLift: height by which the ground has raised the camera; aboveKart: height over the kart that the camera's tilt shows, which follows the real height
    // softly; both in 1/16 of a world unit
    i16 rollFilter, groundLift, aboveKart;
    union {  // only the record that belongs to the present `mode` has valid values
        struct {
            SVec3 start, end;
            i32 speed, progress;  // speed: distance in 1/30 s; progress: distance from the start
        } rail;
        struct {
            SVec3 eye, target;
            i16 weight, pad14;
            i32 words[3];
        } follow;  // eye, target: relative to the kart; weight: share of the camera's last position, in 256ths
        struct {
            SVec3 position, angles;
        } fixed;
        struct {
            i16 height, yaw;
            bool withKart;  // true: the picture turns with the kart, and `yaw` doesn't count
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
    SVec3 scriptPosition, scriptAngles;  // pose to which a script moves the camera
    i16 scriptFrames, scriptBlend;       // scriptFrames: duration of the scripted movement; scriptBlend: 4096 the usual pose, 0 the scripted one
    i16 introFrame, introFrames;         // camera before the start lights: frames shown so far, and frames in all
    LVec3 wallShift;                     // how far walls have pushed the camera horizontally, x 256
    i16 eyeAboveKart;                    // height of the camera over its kart in the last frame, in 1/16 of a world unit
    u8 spare[42];
};
static_assert(sizeof(RaceCamera) == 220);

// Answered in game/world/camera/race_camera.cpp
Thread* Camera_BirthThread(RaceCamera& camera, i32 view, Driver* driver, CameraView* out);  // null: no thread is free; Thread::instance points to `camera`
void Camera_Update(Thread* thread);
inline i32 Camera_BlendFrames() { return frames(8); }  // duration of a smooth change of the camera's position, in frames
