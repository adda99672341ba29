// Draws pictures of the test disc's levels and models.
#pragma once
#include "tests/renderer/stage.h"
#include "tests/support/model_scene.h"

class ScenePictures : public Stage {
protected:
    void SetUp() override;  // uses precise geometry
    void TearDown() override;

    static CapturedPicture picture(LevelScene& scene);
    static CapturedPicture picture(ModelScene& scene);  // shows the frame that the test has prepared
    static void background(GameState& game, const Colour& colour);
};
