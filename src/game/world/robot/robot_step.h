// What the parts of one robot's frame tell each other.
#pragma once
#include "game/engine/driver.h"

struct RobotStep {
    Thread* thread;
    Driver& d;
    Instance& kart;
    i32 ticks;
    const NavFrame *from = nullptr, *to = nullptr;  // the segment on which it drives
    i32 length = 0;                                 // of it, as driven or as flown
    i32 part = 0;                                   // of it that lies behind the kart: 0 to 4096
    i32 advance = 0;                                // way of this frame
    u32 flags = 0, extra = 0;                       // NavFlag and NavExtra of every frame met
    i32 jump = -1;                                  // scripted jump that begins now, -1 none
    bool steep = false;                             // met a frame on a steep slope
    bool behind = false;                            // the rubber band wants it to catch up; so does a kart in the air
    bool grounded = false;                          // when the frame began
};

// ---- lanes
struct Lane {
    NavFrame* first;
    i32 count;
    explicit operator bool() const { return first && count > 1; }
    NavFrame* after(const NavFrame* frame) const { return frame + 1 < first + count ? const_cast<NavFrame*>(frame + 1) : first; }
    NavFrame* before(const NavFrame* frame) const { return frame > first ? const_cast<NavFrame*>(frame - 1) : first + count - 1; }
};
Lane Lane_At(i32 number);  // 0-2
inline bool Nav_IsSteep(const NavFrame& frame) { return frame.slope >= 49 && frame.slope <= 207; }
inline i32 Nav_Angle(u8 angle) { return angle * 16; }

void Robot_FindSegment(RobotStep& s);
void Robot_TakeBranch(RobotStep& s);
bool Robot_Advance(RobotStep& s);  // false: it falls beside the track

// ---- speed
void Robot_ChooseSpeed(RobotStep& s);

// ---- ground and air
void Robot_Fall(RobotStep& s);
void Robot_Boost(RobotStep& s);
bool Robot_PlaceOnLane(RobotStep& s);  // false: the ground there is none to stand on
bool Robot_Land(RobotStep& s);         // the same
bool Robot_React(RobotStep& s);        // to a hit; false: the mask shall bring it back
void Robot_Jump(RobotStep& s);

// ---- looks
void Robot_Turn(RobotStep& s);
void Robot_Publish(RobotStep& s);  // what every other part of the game reads of a kart
