// Questions about the running game that the multiworld, the menus and the level's objects ask.
#pragma once
#include "game/engine/driver.h"

bool Kart_IsBusy(const Driver* driver);               // spins, flies, is carried, or an effect lasts
bool Kart_IsFree(const Driver& driver);               // it drives or stands, and nothing holds it
bool Kart_AdventureEligible(const Driver* driver);    // a computer-driven kart in a hub where nothing else goes on
i32 Adventure_CurrentHubIndex();                      // 0 to 4; -1 outside the hubs
i32 Character_CurrentOrderIndex();                    // place of player one's character in the multiworld's order, -1 none
u32 GameMode_ToModeBit(u32 gameMode, u32 gameMode2);  // kind of race, as traps name it: one bit, 0 where none runs
u32 PlayerColour_Fade(const Driver& driver);          // of its marker, after a hit given or taken

struct SpanBox {
    SVec3 low, high;
};
bool Bbox_OverlapsSpan(const LVec3& a, const LVec3& b, const SpanBox& box);  // the box around both points, 25 units wider

struct MaskClass {  // of fifteen bits in five groups
    i32 kind, value, index;
};
MaskClass Mask_Classify15(u32 mask, i32 value);

u32 Instance_AnimFrameWord(const Instance* instance);  // frames of its first animation, 0 without one
bool Thread_HasLiveMask(const Thread* thread);         // among its children

// Paths of the level.
i32 LevelPath_EntryLimit(i32 path);
struct PathIndex {
    i32 index, base;
};
PathIndex LevelPath_IndexInEntry(i32 point);

struct Wobble {  // two waves that change each other's length
    i32 phaseA, valueA, phaseB, valueB, clock;
};
struct WobblePair {
    i32 first, second;
};
WobblePair Motion_Wobble(Wobble& wobble, i32 step);
