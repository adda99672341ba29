// The steps of an AI kart's update, and the values that they pass on to each other.
#pragma once
#include "game/engine/driver.h"

struct RobotStep {
    Thread* thread;
    Driver& d;
    Instance& kart;
    i32 ticks;
    const NavFrame *from = nullptr, *to = nullptr;  // both ends of the present segment of the lane; on the way back to the lane, `from` is Driver::returnFrame
    i32 length = 0;                                 // length of the segment, on the ground or in the air
    i32 part = 0;                                   // part of the segment that is done, 0 to 4096
    i32 advance = 0;                                // distance driven in this update, in 1/256 of a world unit
    u32 flags = 0, extra = 0;                       // NavFlag and NavExtra of the present segment, and of those passed in this update
    i32 jump = -1;                                  // index in NavPath::jumpForward of the scripted jump that begins now, -1 none
    bool steep = false;                             // true: the kart has passed a steep part of the lane in this update
    bool behind = false;                            // true: the kart has to catch up or is in the air, and gets stronger boosts
    bool grounded = false;                          // true: was on the ground when the update began
};

// ---- lanes
struct Lane {
    NavFrame* first;
    i32 count;
    explicit operator bool() const { return first && count > 1; }
    NavFrame* after(const NavFrame* frame) const { return frame + 1 < first + count ? const_cast<NavFrame*>(frame + 1) : first; }
    NavFrame* before(const NavFrame* frame) const { return frame > first ? const_cast<NavFrame*>(frame - 1) : first + count - 1; }
};
Lane Lane_At(i32 number);  // number: 0 to 2. Returns an empty lane if the level has no lane with this number
inline bool Nav_IsSteep(const NavFrame& frame) { return frame.slope >= 49 && frame.slope <= 207; }
inline i32 Nav_Angle(u8 angle) { return angle * 16; }

void Robot_FindSegment(RobotStep& s);
void Robot_TakeBranch(RobotStep& s);
bool Robot_Advance(RobotStep& s);  // finds the segment that the kart has reached; false: the kart has fallen off the track

// ---- speed
void Robot_ChooseSpeed(RobotStep& s);

// ---- ground and air
void Robot_Fall(RobotStep& s);
void Robot_Boost(RobotStep& s);
bool Robot_PlaceOnLane(RobotStep& s);  // computes the kart's place on its lane or beside it; false: karts fall off the track there
bool Robot_Land(RobotStep& s);         // lets the kart fly on, land or bounce; false: the lane has no safe ground here
bool Robot_React(RobotStep& s);        // reacts to a hit; false: the mask has to bring the kart back
void Robot_Jump(RobotStep& s);

// ---- looks
void Robot_Turn(RobotStep& s);
void Robot_Publish(RobotStep& s);  // sets the kart's position, speed and direction, which the rest of the game reads
