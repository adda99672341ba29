// Keeps a loaded level's data in step with the running game.
#pragma once
#include "game/engine/formats/level_format.h"

struct GameState;

// A returned address is that of the frame chosen last; 0: the chain has no frames.
u32 AnimTex_Advance(const LevelHeader* level, AnimatedTexture* chain, i32 timer);  // for textures of the level: stores the address in the record's target
// for textures of a model: stores the address in the word to which the record's target points
u32 AnimTex_AdvanceAndWrite(const LevelHeader* level, AnimatedTexture* texture, i32 timer);
void AnimTex_AdvanceLevelLists(const LevelHeader* level, i32 timer);  // chooses the present pictures of the animated textures of the level's models

// In the file, a level's object lists point to definitions (InstanceDef). While the level runs, the lists usually point to instances.
void Level_FixQuadBlockLinks(LevelHeader* level);                    // call after the level's instances have been created
void Level_FixupInstanceLinks(GameState& game, LevelHeader* level);  // makes the lists point to definitions; call before the instances are released

// Answered in game/draw/view_visibility.cpp
// Gives every view its own lists of visible blocks. Those of the level file don't change.
void Level_AllocDriverBitLists(GameState& game);
