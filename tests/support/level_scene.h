// A level of the test disc in the game's memory, with cameras that the test can move.
#pragma once
#include "game/engine/formats/level_format.h"
#include "tests/support/fresh_game.h"

LevelHeader* LevelScene_Load(int level);  // also loads the textures into video memory

class LevelScene : public FreshLevel {
public:
    LevelScene(int level, u8 players);

    void look(int view, const LVec3& eye, const LVec3& target);
    void follow(int view, int place, int of, int height = 220);  // puts the camera over the first lane; `place` / `of`: share of a lap
    int horizon(int view) const;                                 // row of the picture in which the horizon is
    void build();                                                // creates the drawing packets of one frame for the level and its sky
    void draw();                                                 // builds a frame and draws it with the renderer

    GameState& game = Game();
    LevelHeader& level;
};
