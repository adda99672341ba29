// Keeps a loaded level's data in step with the running game: animated textures, links to the live instances, and each view's lists of visible blocks.
#pragma once
#include "game/engine/formats/level_format.h"

struct GameState;

// A chain of AnimatedTexture records ends at the record whose target is the first record. The first two functions return the address of the frame chosen last,
// 0 if the chain has no frames.
u32 AnimTex_Advance(const LevelHeader* level, AnimatedTexture* chain, i32 timer);  // for textures of the level: stores the address in the record's target
// for textures of a model: stores the address in the word to which the record's target points
u32 AnimTex_AdvanceAndWrite(const LevelHeader* level, AnimatedTexture* texture, i32 timer);
void AnimTex_AdvanceLevelLists(const LevelHeader* level, i32 timer);  // chooses the present pictures of the animated textures of the level's models

// In the file, the object lists of the level and of its blocks point to definitions (InstanceDef). While the level runs, they point to the definitions'
// instances instead.
void Level_FixQuadBlockLinks(LevelHeader* level);  // makes the lists point to the instances; call after the level's instances have been created
void Level_FixupInstanceLinks(GameState& game, LevelHeader* level);  // makes the lists point to the definitions again; call before the instances are released

// Answered in game/draw/view_visibility.cpp
// Gives every view its own lists of visible blocks. Those of the level file don't change.
void Level_AllocDriverBitLists(GameState& game);
