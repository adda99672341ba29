/*
 * Both kinds of scene are drawn first and then share one path, which reads the scene back before
 * `Fps_Tick` ends the frame.
 */
#include "tests/support/scene_pictures.h"

#include "psx/gpu/frame_end.h"
#include "psx/gpu/link_bridge.h"
#include "psx/gte/pgeo.h"

void ScenePictures::SetUp() {
    Stage::SetUp();
    PgeoMode = g_rendererOptions.preciseGeometry = 2;
}

void ScenePictures::TearDown() {
    // The settings and the bridge are put back before the base class clears up, in the reverse
    // order of `SetUp`.
    PgeoMode = 0;
    PsxBridge_Reset();
    Stage::TearDown();
}

static CapturedPicture takePicture() {
    const CapturedPicture result = Capture_ReadScene();
    Fps_Tick();
    return result;
}

CapturedPicture ScenePictures::picture(LevelScene& scene) {
    scene.draw();
    return takePicture();
}

CapturedPicture ScenePictures::picture(ModelScene& scene) {
    scene.show();
    return takePicture();
}

// Every display buffer gets the colour, so it doesn't matter which one is drawn next.
void ScenePictures::background(GameState& game, const Colour& colour) {
    for (DisplayBuffer& buffer : game.displayBuffers)
        buffer.draw.colour[0] = colour.red, buffer.draw.colour[1] = colour.green, buffer.draw.colour[2] = colour.blue;
}
