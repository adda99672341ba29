// Objects that other parts of the program add to a level. Karts and weapons touch them like the level's own objects.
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
    i16 radius;
    u32 flags = 0;  // InstanceFlag bits that are added to the usual ones
    u32 colour = 0;
};
inline constexpr i32 MostAddedObjects = 160;

// Null if `model` is null, the list is full or no instance is free. The object works immediately, and stays at most until the race is left or begins again.
Instance* AddedObjects_Birth(const AddedObject& object);
void AddedObjects_Drop(std::size_t count);  // removes the newest objects until `count` are left
void AddedObjects_Clear();                  // for `Race_Leave`: forgets the objects, but doesn't release their instances
std::span<InstanceDef> AddedObjects_All();
void AddedObjects_Offer(CollLeaf* leafTest, CollQuery& query);

// Also finds instances that nobody owns any more, as after loading a saved state.
void Instances_ReleaseNamed(GameState& game, const char* name);
