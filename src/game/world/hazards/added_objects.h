// Crates, letters and crystals that other parts of the program add to a level. Karts, weapons and searches find them like the level's own objects.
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
    i16 radius;      // radius around `position` within which the object can be touched
    u32 flags = 0;   // InstanceFlag bits that are added to the usual ones
    u32 colour = 0;  // colour of a shiny object
};
inline constexpr i32 MostAddedObjects = 160;

// Null if `model` is null, the list is full or no instance is free. The object works immediately, and stays at most until the race ends or begins again.
Instance* AddedObjects_Birth(const AddedObject& object);
void AddedObjects_Drop(std::size_t count);  // removes the newest objects until `count` are left
void AddedObjects_Clear();  // for the end of a race, when all instances are dropped anyway: forgets the objects, but doesn't release their instances
std::span<InstanceDef> AddedObjects_All();
void AddedObjects_Offer(CollLeaf* leafTest, CollQuery& query);

// Removes all instances with this name, except the level's own. Needed after a saved state was loaded, which brings back instances that nobody owns any more.
void Instances_ReleaseNamed(GameState& game, const char* name);
