// Tests how models are drawn and coloured.
#include "core/ids/character.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "game/draw/model/model_triangle.h"
#include "game/draw/model/models.h"
#include "tests/support/scene_pictures.h"
#include <algorithm>

using namespace ids;

namespace {
class ModelPictures : public ScenePictures {};

constexpr i32 Distance = 340;
// Column 2 is in the middle at x = 0, and columns 0 and 4 are at x = 260 and -260. Both rows have
// the same distance from the camera.
LVec3 cell(int column, int row) { return {(2 - column) * 130, row ? -125 : 20, Distance}; }
TextureLayout plainTexture(const GameState& game) {  // a texture with a single colour: one texel from the middle of a tyre
    TextureLayout t = game.level->icons->groups[0]->icons[16]->layout;
    // With the same coordinates at the three corners, a triangle reads one texel over its whole
    // area, so differences in the picture come from the colouring and not from the texture.
    t.u0 = t.u1 = t.u2 = u8((t.u0 + t.u1) / 2);
    t.v0 = t.v1 = t.v2 = u8((t.v0 + t.v2) / 2);
    return t;
}
}  // namespace

// Draws two rows of five models, with a different mode, fade, colour or flag in each cell, and
// compares the sheet with a stored picture. One picture thus covers the ways of drawing side by
// side.
TEST_F(ModelPictures, EveryLookOnOneSheet) {
    ModelScene scene;
    scene.look(0, {0, 0, 0}, {0, 0, 1000});
    background(scene.game, {90, 120, 150});
    ModelRecord* const kart = scene.model(info(CharacterId(0)).model);
    ModelRecord* const ball = ModelScene_MakeBall(plainTexture(scene.game));
    // Returns the instance so that a caller can change what is special to its cell, such as the
    // scale or the flags.
    const auto add = [&](ModelRecord* model, int column, int row, u32 mode, i16 fade, u32 colour) {
        Instance* const instance = scene.add(model, cell(column, row), 2048 + 400);
        instance->renderMode = mode;
        instance->fade = fade;
        instance->colour = colour;
        return instance;
    };
    add(kart, 0, 0, ModelMode::Standard, 0, 0);
    add(kart, 1, 0, ModelMode::Standard, 2400, 0x0FF20200);  // partly faded to red
    add(kart, 2, 0, ModelMode::Standard, 3000, 0);
    add(kart, 3, 0, ModelMode::Ghostly, 2560, 0);
    add(ball, 4, 0, ModelMode::Shiny, 0, 0x0DCA6000)->scale[0] = 3276;
    add(ball, 0, 1, ModelMode::ShinyGlass, 0, 0x0D22FFF0);
    add(kart, 1, 1, ModelMode::Standard, 0, 0)->flags |= InstanceFlag::WaterSplit;
    Instance* const shimmer = add(kart, 2, 1, ModelMode::Standard, 0, 0);
    shimmer->flags |= InstanceFlag::WaterSplit;
    shimmer->textureMode = ModelMode::Shimmer;
    Instance* const mirrored = add(kart, 3, 1, ModelMode::Standard, 0, 0);
    mirrored->flags |= InstanceFlag::Reflection;
    mirrored->textureMode = ModelMode::OnlyBelow;
    mirrored->matrix.t.y += 30;
    add(ball, 4, 1, ModelMode::Standard, 0, 0);

    scene.begin();
    // Visits the instances through the pool's list of taken entries. The cast needs the list node
    // to be at the very start of an Instance.
    for (ListNode* node = Pool_Of(PoolId::Instance).takenList.first; node; node = node->next) {
        Instance* const instance = reinterpret_cast<Instance*>(node);
        // The height of the split follows the instance's own y, so the mirrored kart, which was
        // raised by 30 above, is cut 4 above its new place and the others 25 above theirs.
        instance->splitHeight = i16(instance->matrix.t.y + (instance->flags & InstanceFlag::Reflection ? 4 : 25));
        instance->views()->highlight = {-2400, 2400, -2300};
        scene.prepare(instance);
    }
    scene.endModels();
    expectPicture(picture(scene), "model_looks", 6);
}

// Moving scenery that comes too near to the camera must be cut along a plane.
TEST_F(ModelPictures, MoversAreCutInFrontOfTheCamera) {
    ModelScene scene;
    scene.look(0, {0, 0, 0}, {0, 0, 1000});
    background(scene.game, {90, 120, 150});
    // AllocMem gives raw memory. Constructing the definition in it with empty braces sets the
    // fields that the test doesn't fill to zero.
    InstanceDef& definition = *new (AllocMem(sizeof(InstanceDef))) InstanceDef{};
    // The tag is four characters without a terminator, so it is copied as bytes and not as a
    // string.
    std::memcpy(definition.tag, "CMov", 4);
    ModelRecord* const box = scene.model(Model::WeaponCrate);
    std::vector<Instance*> walls;
    for (int side : {-1, 1}) {
        Instance* const wall = scene.add(box, {side * 150, -40, 60}, 300 * side);
        // The walls stand only 60 in front of the eye, left and right of it. Stretching them along
        // their third axis brings a part so near that it has to be cut.
        wall->scale[2] = 16000;
        wall->definition = &definition;
        walls.push_back(wall);
    }
    scene.begin();
    for (Instance* wall : walls) scene.prepare(wall);
    scene.endModels();
    expectPicture(picture(scene), "model_near", 6);
}

// A shield only adds light, so it must not cover the view of a kart that comes near to it.
TEST_F(ModelPictures, LightFadesBeforeTheCameraWithoutAShade) {
    // Draws one ball in front of the plain background and returns the lowest red value of the
    // picture. Adding light can't bring it below the background's 90, but an opaque ball faded to
    // dark can.
    const auto darkest = [](i16 nearFade, u16 blend) {
        ModelScene scene;
        scene.look(0, {0, 0, 0}, {0, 0, 1000});
        background(scene.game, {90, 120, 150});
        TextureLayout texture = plainTexture(scene.game);
        // The blend mode is in bits 5 and 6 of the texture page. They are cleared first, so Add
        // gives 0x20 there and Opaque 0x60.
        texture.page = u16((texture.page & ~TexturePageOpaque) | blend << 5);
        Instance* const ball = scene.add(ModelScene_MakeBall(texture), {0, 0, 300});
        scene.begin();
        scene.prepare(ball);
        // Set just before the models are drawn, so that the drawing works with this value.
        ball->views()->nearFade = nearFade;
        scene.endModels();
        const CapturedPicture shown = picture(scene);
        u8 red = 255;
        // A pixel has four bytes with red first, hence the step of 4.
        for (std::size_t i = 0; i < shown.pixels.size(); i += 4) red = std::min(red, shown.pixels[i]);
        return red;
    };
    constexpr u16 Add = 1, Opaque = 3;
    // Values down to 90 - 8 = 82 still count as the background, because the picture's colours may
    // be rounded.
    constexpr int Background = 90, Rounding = 8;
    EXPECT_LT(darkest(1024, Opaque), Background - Rounding);
    EXPECT_GE(darkest(0, Add), Background - Rounding);
    EXPECT_GE(darkest(1024, Add), Background - Rounding);
}

TEST_F(ModelPictures, AFullArenaDropsTheRest) {
    ModelScene scene;
    scene.look(0, {0, 40, 0}, {0, 40, 1000});
    Instance* const kart = scene.add(scene.model(info(CharacterId(3)).model), {0, 0, 300});
    scene.begin();
    scene.prepare(kart);
    PrimArena& arena = scene.game.drawBuffer->primitives;
    u32* const start = arena.cursor;
    // Leaves room for 100 words after the models are prepared but before their primitives are
    // written. The drawing must use most of it, more than 80 words, and then stop in front of the
    // end instead of writing past it.
    arena.end = start + 100;
    scene.endModels();
    EXPECT_GT(arena.cursor - start, 80);
    EXPECT_LT(arena.cursor - start, 100);
}

// The tint is chosen by the mode in units of 1024: 5120 is 5, -57344 is -56. Modes 0 and 15 leave
// the colour as it is, and in the tinted cases the top byte stays 0xFF.
TEST(ModelColours, MarkedCratesAreTinted) {
    EXPECT_EQ(Color_TintByMode(0, 0x30806040), 0x30806040u);
    EXPECT_EQ(Color_TintByMode(5120, 0xFF808080), 0xFF52AD5Du);         // tint of a crate or fruit whose check may be reachable
    EXPECT_EQ(Color_TintByMode(u32(-57344), 0xFF808080), 0xFF424C8Du);  // tint of a crate or fruit whose check is out of logic
    EXPECT_EQ(Color_TintByMode(15 << 10, 0x808080), 0x808080u);
}

TEST(ModelColours, FadeNearTheCamera) {
    // The fade runs towards the GTE's far colour, which is shared state, so it is set to black
    // here.
    gte.fc[0] = gte.fc[1] = gte.fc[2] = 0;
    EXPECT_EQ(Color_DepthFade(0xC08040, 3072), 0u);
    // 4096 is half-way between 3072, where the colour is black, and 5120, so each channel is
    // halved: C0 to 60, 80 to 40 and 40 to 20.
    EXPECT_EQ(Color_DepthFade(0xC08040, 4096) & 0xFFFFFF, 0x604020u);
    EXPECT_EQ(Color_DepthFade(0xC08040, 5121), 0xC08040u);
}
