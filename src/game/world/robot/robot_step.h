// The steps of a computer kart's update, and the values that they share.
#pragma once
#include "game/engine/driver.h"

struct RobotStep {
    Thread* thread;
    Driver& d;
    Instance& kart;
    i32 ticks;
    const NavFrame *from = nullptr, *to = nullptr;  // both ends of the present segment of the lane; on the way to the lane, `from` is Driver::returnFrame
    i32 length = 0;                                 // length of the segment, on the ground or in the air
    SVec3 rest{};                                   // what whole units leave out of the place on the lane, in 1/256 of a world unit
    i32 part = 0;                                   // part of the segment that is done, 0 to 4096
    i32 advance = 0;                                // distance driven in this update, in 1/256 of a world unit
    u32 flags = 0, extra = 0;                       // NavFlag and NavExtra of the present segment, and of those passed in this update
    i32 jump = -1;                                  // index in NavPath::jumpForward, -1: no jump begins
    bool steep = false;                             // true: the kart has reached a steep part of the lane in this update
    bool behind = false;                            // true: the kart has to catch up or is in the air
    bool grounded = false;                          // true: on the ground when the update began
};

struct Lane {
    NavFrame* first;
    i32 count;
    explicit operator bool() const { return first && count > 1; }
    NavFrame* after(const NavFrame* frame) const { return frame + 1 < first + count ? const_cast<NavFrame*>(frame + 1) : first; }
    NavFrame* before(const NavFrame* frame) const { return frame > first ? const_cast<NavFrame*>(frame - 1) : first + count - 1; }
};
Lane Lane_At(i32 number);  // number: 0 to 2; an empty lane if the level has no such lane
inline bool Nav_IsSteep(const NavFrame& frame) { return frame.slope >= 49 && frame.slope <= 207; }
inline i32 Nav_Angle(u8 angle) { return angle * 16; }

void Robot_FindSegment(RobotStep& s);
void Robot_TakeBranch(RobotStep& s);
bool Robot_Advance(RobotStep& s);  // false: the kart has fallen off the track

void Robot_ChooseSpeed(RobotStep& s);

void Robot_Fall(RobotStep& s);
void Robot_Boost(RobotStep& s);
bool Robot_PlaceOnLane(RobotStep& s);  // false: karts fall off the track here
bool Robot_Land(RobotStep& s);         // false: there is no safe ground here
bool Robot_React(RobotStep& s);        // false: the mask has to bring the kart back
void Robot_Jump(RobotStep& s);

void Robot_Turn(RobotStep& s);
void Robot_Publish(RobotStep& s);  // sets the kart's position, speed and direction, which the rest of the game reads
