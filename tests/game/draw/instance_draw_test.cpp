// Where and how clearly the views show instances.
#include "core/ids/game_mode.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "game/draw/instance_draw.h"
#include "game/draw/model/models.h"
#include "game/engine/picture/packet.h"
#include "tests/support/model_scene.h"

#include <algorithm>
#include <gtest/gtest.h>

using namespace ids;

namespace {
struct Views : ModelScene {
    Views() : ModelScene(0, 2) {
        game.overlayIndex = Overlay::Race;
        Globals().viewDetailMasks[1] = InstanceFlag::VisibleMask;
        for (int i = 0; i < 2; ++i) look(i, {0, 60, 0}, {0, 60, 1000});
    }
    const InstanceView& shown(Instance& instance, int number = 0) {
        instance.flags |= InstanceFlag::VisibleMask;
        begin();
        Instances_DrawPass(game);
        return instance.views()[number];
    }
};
}  // namespace

TEST(InstanceDraw, RivalsFadeOutBeforeTheCameraAndOnesOwnKartDoesNot) {
    Views scene;
    const Driver* const karts[] = {&scene.addKart(CharacterId(0), {0, 0, 300}, 0), &scene.addKart(CharacterId(1), {0, 0, 300}, 0)};
    for (int i = 0; i < 2; ++i) scene.game.drivers[i] = const_cast<Driver*>(karts[i]);
    for (int i = 0; i < 2; ++i) {
        Instance& kart = *karts[i]->kartInstance;
        i32 before = -1;
        for (const i32 distance : {200, 110, 90, 40}) {
            kart.matrix.t.z = distance;
            const InstanceView own = scene.shown(kart, i), other = scene.shown(kart, 1 - i);
            EXPECT_TRUE(own.flags & ViewFlag::Visible) << distance;
            EXPECT_EQ(own.nearFade, 0) << distance;
            EXPECT_EQ(bool(other.flags & ViewFlag::Visible), distance > 40) << distance;
            EXPECT_GT(other.nearFade, before) << distance;
            before = other.nearFade;
        }
        kart.matrix.t.z = 300;
    }
}

TEST(InstanceDraw, TheCrateOnARivalsHeadFadesOutWithHimAndAShockwaveStays) {
    Views scene;
    for (const i32 model : {Model::TntCrate, Model::ShockwaveTnt}) {
        Instance& instance = *scene.add(scene.model(model), {0, 60, 90});
        instance.flags |= InstanceFlag::DepthScale;
        EXPECT_EQ(scene.shown(instance).nearFade > 0, model == Model::TntCrate);
    }
}

TEST(InstanceDraw, SplintersFadeOutBeforeTheyCoverTheDriver) {
    constexpr i32 Kart = 200;
    Views scene;
    for (const i32 model : {Model::CrateExplosion, Model::TntCrate})
        EXPECT_EQ(scene.shown(*scene.add(scene.model(model), {0, 60, Kart})).nearFade > 0, model == Model::CrateExplosion);
}

TEST(InstanceDraw, TheBackgroundShinesThroughARivalBeforeTheCamera) {
    Views scene;
    Instance& rival = *scene.addKart(CharacterId(0), {0, 0, 300}, 0).kartInstance;
    for (const u32 mode : {ModelMode::Standard, ModelMode::StandardByCommand})  // the second one: in water
        for (const i32 distance : {300, 90}) {
            rival.renderMode = mode;
            rival.matrix.t.z = distance;
            scene.shown(rival);
            const PrimArena& arena = scene.game.drawBuffer->primitives;
            const u32* const first = arena.cursor;
            Models_DrawInstanceList(scene.game);
            EXPECT_GT(arena.cursor, first);
            EXPECT_EQ(std::find(first, static_cast<const u32*>(arena.cursor), DrawMode::Subtract) != arena.cursor, distance == 90) << mode;
        }
}

TEST(InstanceDraw, PicturesInTheDisplayStayWhileTheViewNarrows) {
    Views scene;
    Instance& fruit = *scene.add(scene.model(Model::QuennaFruit), {-100, 50, 400});
    fruit.flags |= InstanceFlag::ViewRelative;
    CameraView& view = scene.game.viewRecords[0];
    view.projectionDistanceCopy = view.projectionDistance;
    const auto column = [&] {
        const LVec3& at = scene.shown(fruit).translation;
        return double(at.x) * view.projectionDistance / at.z;
    };
    const double whole = column();
    view.projectionDistance *= 2;
    EXPECT_NEAR(column(), whole, 0.5);
}
