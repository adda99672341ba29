// Draws pictures of the test disc's levels and models with the game's own functions.
#pragma once
#include "tests/renderer/stage.h"
#include "tests/support/model_scene.h"

class ScenePictures : public Stage {
protected:
    void SetUp() override;  // uses precise geometry
    void TearDown() override;

    static CapturedPicture picture(LevelScene& scene);
    static CapturedPicture picture(ModelScene& scene);  // only draws the models, so the test must have prepared them
    static void background(GameState& game, const Colour& colour);
};
