// Pictures of levels and models of the test disc, drawn by the game's own passes.
#pragma once
#include "tests/renderer/stage.h"
#include "tests/support/model_scene.h"

class ScenePictures : public Stage {
protected:
    void SetUp() override;  // with precise corners
    void TearDown() override;

    static CapturedPicture picture(LevelScene& scene);
    static CapturedPicture picture(ModelScene& scene);  // of the frame that has begun
    static void background(GameState& game, const Colour& colour);
};
