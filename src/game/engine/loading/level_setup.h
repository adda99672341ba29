// Turns the data of a loaded level into live objects: animated textures, instances and the links between them.
#pragma once
#include "game/engine/formats/level_format.h"

struct GameState;

// A chain ends at the record that shows the chain's start. They answer the frame chosen last.
u32 AnimTex_Advance(const LevelHeader* level, AnimatedTexture* chain, i32 timer);            // of the level: the record shows the frame itself
u32 AnimTex_AdvanceAndWrite(const LevelHeader* level, AnimatedTexture* texture, i32 timer);  // of a model: into the word that the record names
void AnimTex_AdvanceLevelLists(const LevelHeader* level, i32 timer);                         // of all models of the level

// The lists of the level and its blocks lead to definitions in the file. While the level runs they lead to the live instances.
void Level_FixQuadBlockLinks(LevelHeader* level);                    // after the births
void Level_FixupInstanceLinks(GameState& game, LevelHeader* level);  // back to the definitions, before the level starts anew

// Answered in game/draw/view_visibility.cpp
// Every view needs lists of what it sees. Those of the level file are left alone.
void Level_AllocDriverBitLists(GameState& game);
