// A level of the test disc in the game's memory, with cameras that a test puts where it likes.
#pragma once
#include "game/engine/formats/level_format.h"
#include "tests/support/fresh_game.h"

LevelHeader* LevelScene_Load(int level);  // its textures go to video memory

class LevelScene : public FreshLevel {
public:
    LevelScene(int level, u8 players);

    void look(int view, const LVec3& eye, const LVec3& target);
    void follow(int view, int place, int of, int height = 220);  // along the first lane, as a kart's camera
    int horizon(int view) const;                                 // its line of the screen
    void build();                                                // the packets of a frame, sky included
    void draw();                                                 // on the renderer

    GameState& game = Game();
    LevelHeader& level;
};
