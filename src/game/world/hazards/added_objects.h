// Objects that a level did not bring along: crates, letters and crystals that others put into it. Karts, weapons and searches find them like its own.
#pragma once
#include "game/engine/formats/level_format.h"
#include "game/world/collision/coll.h"

#include <span>

struct GameState;

struct AddedObject {
    const char* name;
    ModelRecord* model;
    LVec3 position;
    i16 angle;
    i16 radius;      // in which it is touched
    u32 flags = 0;   // InstanceFlag, besides being seen
    u32 colour = 0;  // of shiny ones
};
inline constexpr i32 MostAddedObjects = 160;

// Null when there is no room or no instance. It begins to live at once; the next start of the race forgets it.
Instance* AddedObjects_Birth(const AddedObject& object);
void AddedObjects_Drop(std::size_t count);  // until so many are left
void AddedObjects_Clear();                  // their instances are gone
std::span<InstanceDef> AddedObjects_All();
void AddedObjects_Offer(CollLeaf* leafTest, CollQuery& query);

void Instances_ReleaseNamed(GameState& game, const char* name);  // those of a restored game, whose owner knows nothing of them
