// Tests pictures of wheels, weather and other effects.
#include "core/ids/game_mode.h"
#include "core/ids/icon.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "game/draw/fx/confetti.h"
#include "game/draw/fx/loading_flag.h"
#include "game/draw/fx/particles.h"
#include "game/draw/fx/skids.h"
#include "game/draw/fx/tires.h"
#include "game/draw/fx/view_fade.h"
#include "game/draw/fx/weather.h"
#include "game/draw/hud/chase_warning.h"
#include "game/draw/kart_shadows.h"
#include "game/draw/level_views.h"
#include "game/engine/driver.h"
#include "game/engine/formats/nav_path.h"
#include "game/engine/view/player_views.h"
#include "game/engine/view/view_distortion.h"
#include "renderer/renderer.h"
#include "tests/support/scene_pictures.h"

#include <span>
#include <utility>

using namespace ids;

namespace {
class EffectPictures : public ScenePictures {};

void drawLevel(ModelScene& scene) { Level_RenderViewsIfValid(scene.game, scene.game.level, scene.game.viewRecords); }

// Counts pixels, not bytes: a pixel counts once when its red or green differs by more than 8. Blue
// is not compared. Both pictures must have the same size, since the loop runs over the bytes of
// `a`.
int differences(const CapturedPicture& a, const CapturedPicture& b) {
    int count = 0;
    for (std::size_t i = 0; i < a.pixels.size(); i += 4) count += std::abs(a.pixels[i] - b.pixels[i]) > 8 || std::abs(a.pixels[i + 1] - b.pixels[i + 1]) > 8;
    return count;
}
// Averages over all four bytes of each pixel, so it grows with the strength of a change, where
// `differences` only counts the places.
double meanDifference(const CapturedPicture& a, const CapturedPicture& b) {
    double sum = 0;
    for (std::size_t i = 0; i < a.pixels.size(); ++i) sum += std::abs(a.pixels[i] - b.pixels[i]);
    return sum / double(a.pixels.size());
}
}  // namespace

// The wheels in the lower row stand on a mirror.
TEST_F(EffectPictures, WheelsFromSixteenSides) {
    ModelScene scene;
    scene.look(0, {0, 60, 0}, {0, 10, 560});
    background(scene.game, {130, 130, 120});
    scene.game.renderFlags = RenderFlag::All;
    std::vector<Instance*> karts;
    for (int i = 0; i < 16; ++i) {
        // Eight karts a row, 140 units apart: x runs from 490 for i = 0 down to -490 for i = 7.
        // Each kart is turned by 256, a sixteenth of the full turn of 4096, further than the one
        // before.
        const LVec3 place = {(7 - 2 * (i % 8)) * 70, i < 8 ? 60 : -70, 560};
        Driver& driver = scene.addKart(CharacterId::Dax, place, i * 256);
        driver.tireSteer = i16((i % 3 - 1) * 60);
        Instance* const kart = driver.kartInstance;
        if (i >= 8) kart->flags |= InstanceFlag::Reflection, kart->textureMode = ModelMode::OnlyBelow;
        // The lower karts are split at their own height; for the upper ones the split lies far
        // below them.
        kart->splitHeight = i16(i < 8 ? -1000 : place.y);
        karts.push_back(kart);
    }
    scene.begin();
    // Each kart has to be prepared between begin and endModels, as the wheel pass afterwards works
    // from the prepared instances.
    for (Instance* kart : karts) scene.prepare(kart);
    scene.endModels();
    Kart_DrawTiresPass(scene.game);
    expectPicture(picture(scene), "effect_wheels", 6);
}

TEST_F(EffectPictures, KartsOfMenusHaveTheWheelsOfDrivenOnes) {
    constexpr LVec3 Place = {60, -40, 300};
    ModelScene scene;
    scene.look(0, {0, 0, 0}, {0, 0, 300});
    Driver& driver = scene.addKart(CharacterId::Dax, Place, 300);
    driver.fxCounter = 0;
    Instance* const kart = driver.kartInstance;
    scene.game.renderFlags = RenderFlag::Tires;
    scene.game.iconGroups[IconGroup::Tires] = scene.level.icons->groups[IconGroup::Tires].get();
    scene.begin();
    scene.prepare(kart);
    scene.endModels();
    // Returns the words that `draw` appended to the packet memory: the cursor is noted before the
    // call and read again after it.
    const auto drawnBy = [&](void (*draw)(GameState&)) {
        const u32* const start = scene.game.drawBuffer->primitives.cursor;
        draw(scene.game);
        return std::vector<u32>(start, static_cast<const u32*>(scene.game.drawBuffer->primitives.cursor));
    };
    const std::vector<u32> driven = drawnBy(Kart_DrawTiresPass);
    // Four wheels with a packet of 10 words each.
    ASSERT_EQ(driven.size(), 40u);
    EXPECT_TRUE(drawnBy(Kart_DrawShownTires).empty());

    const auto& m = (scene.game.hudView.matrix = scene.game.viewRecords[0].matrix).m;
    kart->flags |= InstanceFlag::ViewRelative | InstanceFlag::WithTyres;
    // The camera stands at the origin and looks along z, so the diagonal of its matrix is enough
    // to turn Place into coordinates of the view.
    kart->matrix.t = {Place.x * m[0][0] / 4096, Place.y * m[1][1] / 4096, Place.z * m[2][2] / 4096};
    const std::vector<u32> shown = drawnBy(Kart_DrawShownTires);
    ASSERT_EQ(shown.size(), driven.size());
    for (std::size_t i = 0; i < shown.size(); ++i) {
        const std::size_t word = i % 10;  // the first word is the packet's place in the drawing order; 2, 4, 6 and 8 are corners
        // Odd words hold colour and texture data, which do not depend on how the corners are
        // reached and must match exactly.
        if (word % 2) { EXPECT_EQ(shown[i], driven[i]) << i; }
        if (word % 2 || !word) continue;
        // A corner has x in the lower and y in the upper 16 bits. The two ways to it may round
        // differently, so one point is allowed.
        EXPECT_LE(std::abs(i16(shown[i]) - i16(driven[i])), 1) << i;
        EXPECT_LE(std::abs(i16(shown[i] >> 16) - i16(driven[i] >> 16)), 1) << i;
    }
}

TEST_F(EffectPictures, NoWheelWithoutSpaceForItsPacket) {
    ModelScene scene;
    scene.look(0, {0, 60, 0}, {0, 10, 300});
    Instance* const kart = scene.addKart(CharacterId::Dax, {0, 0, 300}, 300).kartInstance;
    scene.game.renderFlags = RenderFlag::Tires;
    scene.begin();
    scene.prepare(kart);
    PrimArena& arena = scene.game.drawBuffer->primitives;
    u32* const start = arena.cursor;
    // A wheel needs more than its own 10 words: with 10 free words nothing is drawn, with 11 one
    // wheel and with 21 two. The cursor stays below the end in all three cases.
    for (int words : {10, 11, 21}) {
        arena.cursor = start;
        arena.end = start + words;
        Kart_DrawTiresPass(scene.game);
        EXPECT_EQ(arena.cursor - start, (words - 1) / 10 * 10) << words;
    }
    // There is still space for two wheels, so a cursor that does not move is due to the missing
    // flag alone.
    scene.game.renderFlags = 0;
    arena.cursor = start;
    Kart_DrawTiresPass(scene.game);
    EXPECT_EQ(arena.cursor, start);
}

TEST_F(EffectPictures, KartsHaveShadowsWhateverTheDiscCallsThem) {
    // Draws the same kart in a scene of its own, with or without the shadow pass. Changed names
    // keep the disc's shadow icon from being found by its name.
    const auto seen = [this](bool drawn, bool named) {
        ModelScene scene;
        scene.look(0, {0, 200, 0}, {0, 0, 300});
        background(scene.game, {130, 130, 120});
        Driver& driver = scene.addKart(CharacterId::Dax, {0, 0, 300}, 300);
        driver.groundNormal = {0, 4096, 0};
        scene.game.drivers[0] = &driver;
        const IconHeader& icons = *scene.level.icons;
        for (IconEntry& icon : std::span(icons.entries.get(), icons.count))
            if (!named) icon.name[0] = '?';
        scene.begin();
        scene.prepare(driver.kartInstance);
        scene.endModels();
        if (drawn) Kart_DrawShadows(scene.game);
        return picture(scene);
    };
    const CapturedPicture none = seen(false, true), fromDisc = seen(true, true), own = seen(true, false);
    // The shadow has to change over 1000 pixels, and the shadow drawn without the disc's names may
    // deviate from the disc's by less than a quarter of that change.
    EXPECT_GT(differences(fromDisc, none), 1000);
    EXPECT_LT(differences(own, fromDisc), differences(fromDisc, none) / 4);
}

TEST_F(EffectPictures, StarsStandStillOnTheSky) {
    ModelScene scene;
    scene.game.renderFlags = RenderFlag::All;
    scene.game.starField = {400, 0, 0, 1000};
    scene.look(0, {0, 300, 0}, {1000, 500, 1000});
    background(scene.game, {10, 8, 40});
    CapturedPicture frames[2];
    for (CapturedPicture& frame : frames) {
        scene.begin();
        Sky_DrawStarsPass(scene.game);
        frame = picture(scene);
    }
    EXPECT_EQ(differences(frames[0], frames[1]), 0);
    expectPicture(frames[0], "effect_stars", 6);
}

TEST_F(EffectPictures, RainFallsAndStopsWithThePause) {
    ModelScene scene;
    scene.game.renderFlags = RenderFlag::All;
    scene.game.rain[0] = {0, 300, 150, 0, 2, 0, -24, {0x806040, 0x605040}, 0xE1000A20, 2, {}};
    scene.follow(0, 1, 10);
    CapturedPicture frames[4];
    for (int i = 0; i < 4; ++i) {
        // The last of the four frames is paused. It must equal frame 2, so the drops are still
        // drawn in a pause but no longer move.
        scene.game.gameMode = i == 3 ? GameMode::Paused : 0;
        scene.begin();
        drawLevel(scene);
        Weather_DrawRainPass(scene.game);
        frames[i] = picture(scene);
    }
    EXPECT_GT(differences(frames[1], frames[2]), 500);
    EXPECT_EQ(differences(frames[2], frames[3]), 0);
    expectPicture(frames[2], "effect_rain", 6);
}

TEST_F(EffectPictures, CloudRainsOnAKart) {
    ModelScene scene;
    scene.look(0, {0, 90, 0}, {0, 40, 250});
    background(scene.game, {70, 90, 110});
    scene.game.renderFlags = RenderFlag::All;
    Instance* const kart = scene.addKart(CharacterId::Dax, {0, 0, 250}, 2300).kartInstance;
    Instance* const cloud = scene.add(scene.model(Model::RainCloud), {0, 110, 250}, 0, 2000);
    RainCloud& rain = *static_cast<RainCloud*>(List_PopFront(Pool_Of(PoolId::Rain).freeList));
    List_PushFront(Pool_Of(PoolId::Rain).takenList, &rain);
    rain.streaks = 120;
    rain.heightStep = -40;
    rain.cloud = cloud;
    scene.begin();
    scene.prepare(kart);
    scene.prepare(cloud);
    scene.endModels();
    Kart_DrawTiresPass(scene.game);
    Weather_DrawStreakCloudPass(scene.game);
    expectPicture(picture(scene), "effect_cloud", 6);
}

TEST_F(EffectPictures, ClockWobblesThroughTheLastPictures) {
    ModelScene scene(0, 2);
    for (int view = 0; view < 2; ++view) scene.follow(view, 2 + 3 * view, 10);
    CapturedPicture plain, frames[4];
    // Frame -1 is the plain picture for comparison. Frames 0 to 2 ask for the wobble with 4096,
    // and frame 3 asks for the flash with -1.
    for (int i = -1; i < 4; ++i) {
        scene.begin();
        drawLevel(scene);
        if (i >= 0) View_SetDistortion(scene.game.viewRecords[0], i == 3 ? -1 : 4096);
        ++scene.game.frameCount;
        (i < 0 ? plain : frames[i]) = picture(scene);
    }
    EXPECT_EQ(differences(plain, frames[0]), 0);  // the first frame looks as usual; its picture is distorted in the next one
    EXPECT_GT(differences(frames[0], frames[1]), 3000);
    EXPECT_GT(differences(frames[1], frames[2]), 3000);
    for (int i = 0; i < 4; ++i) writeForLooking(frames[i], "effect_clock" + std::to_string(i));
    // With two players the first view covers the upper 108 lines: (200, 50) lies in it and (200,
    // 170) in the second player's view, which must not change.
    const Colour flash = pixelOf(frames[3], 200, 50), other = pixelOf(frames[3], 200, 170), before = pixelOf(plain, 200, 170);
    // The colours are combined bitwise, so the upper five bits have to be set in red, green and
    // blue alike.
    EXPECT_EQ(flash.red & flash.green & flash.blue & 0xF8, 0xF8);
    EXPECT_EQ(other.red, before.red);
    expectPicture(frames[2], "effect_clock", 10);
    CapturedPicture later;  // 20 frames after the flash a player must see the road again
    // The wobble goes on in these frames, so the road is compared by mean difference and not pixel
    // by pixel.
    for (int i = 0; i < 20; ++i) {
        scene.begin();
        drawLevel(scene);
        View_SetDistortion(scene.game.viewRecords[0], 4096);
        ++scene.game.frameCount;
        later = picture(scene);
    }
    EXPECT_LT(meanDifference(plain, later), 12);
}

TEST_F(EffectPictures, BlastWhitensItsViewForASecond) {
    ModelScene scene(0, 2);
    CameraView& blinded = scene.game.viewRecords[0];
    scene.game.playerCount = 2;
    scene.game.frameTicks = 32;
    for (int view = 0; view < 2; ++view) View_SetupForPlayer(scene.game.viewRecords[view], view, 2);
    // Drawing leaves the fade where it is, so a frame can be drawn at any stage; View_StepFades
    // moves the fade on.
    const auto frame = [&] {
        scene.begin();
        background(scene.game, {60, 60, 80});
        View_DrawFades(scene.game);
        return picture(scene);
    };
    const Colour plain = pixelOf(frame(), 200, 50);
    // 4096 leaves the picture as it is, and 8191 turns it white.
    blinded.fade = 8191;
    blinded.fadeTarget = 4096;
    blinded.fadeStep = -136;
    const CapturedPicture white = frame();
    EXPECT_GE(pixelOf(white, 200, 50).red, 0xF8);
    EXPECT_EQ(pixelOf(white, 200, 170).red, plain.red);
    scene.game.gameMode |= ids::GameMode::Paused;
    View_StepFades(scene.game);
    EXPECT_EQ(blinded.fade, 8191);
    // The picture caught for the pause menu's backdrop includes the fade. Once the backdrop is
    // showing, the fade must not whiten the menu.
    Globals().pauseBackdrop = PauseBackdrop::Capture;
    EXPECT_GE(pixelOf(frame(), 200, 50).red, 0xF8) << "the still picture behind the pause menu";
    Globals().pauseBackdrop = PauseBackdrop::Showing;
    EXPECT_EQ(pixelOf(frame(), 200, 50).red, plain.red) << "the menu";
    Globals().pauseBackdrop = PauseBackdrop::None;
    scene.game.gameMode &= ~ids::GameMode::AnyPause;
    int frames = 0;
    for (; blinded.fade != 4096 && frames < 100; ++frames) View_StepFades(scene.game);
    // The way from 8191 to 4096 is 4095 long. After 30 steps of 136 the fade is at 4111, and the
    // 31st stops at the target instead of passing it at 3975.
    EXPECT_EQ(frames, 31);
    EXPECT_EQ(pixelOf(frame(), 200, 50).red, plain.red);
}

TEST_F(EffectPictures, ConfettiAndDust) {
    ModelScene scene;
    scene.game.renderFlags = RenderFlag::All;
    scene.game.ringEffect = {0, 250, 250, {}};
    scene.look(0, {0, 100, 0}, {0, 60, 500});
    background(scene.game, {60, 60, 80});
    ::IconGroup* const smoke = scene.level.icons->groups[ids::IconGroup::Smoke];
    for (int i = 0; i < 8; ++i) {
        using namespace ParticleAxes;
        // Positions are in 1/256: x runs from -210 to 210 in steps of 60, at a height of 60 and a
        // depth of 300. Every second particle is translucent, and the size grows by 1024 each
        // time, from 2048 to 9216. The empty entry ends the list.
        const ParticleEmitterEntry description[] = {
            {EmitterFlag::BaseValue, ParticleAxes::Setup, 0, i16(i & 1 ? 0x20 | ParticleFlag::Translucent : 0), 100, 0, 0, 0, {}},
            {EmitterFlag::BaseValue, X, (i * 60 - 210) * 256, 0, 0, 0, 0, 0, {}},
            {EmitterFlag::BaseValue, Y, 60 * 256, 0, 0, 0, 0, 0, {}},
            {EmitterFlag::BaseValue, Z, 300 * 256, 0, 0, 0, 0, 0, {}},
            {EmitterFlag::BaseValue, TailX, i * 200, 0, 0, 0, 0, 0, {}},
            {EmitterFlag::BaseValue, SizeA, 2048 + i * 1024, 0, 0, 0, 0, 0, {}},
            {EmitterFlag::BaseValue, Red, 0x8000, 0, 0, 0, 0, 0, {}},
            {}};
        ASSERT_TRUE(Particle_Birth(smoke, description));
    }
    scene.begin();
    Effect_DrawRingPass(scene.game);
    Particles_DrawAllViews(scene.game);
    expectPicture(picture(scene), "effect_confetti", 6);
}

TEST_F(EffectPictures, ParticlesKeepTheirShapeOnWideScreens) {
    ModelScene scene;
    scene.game.renderFlags = RenderFlag::Particles;
    using namespace ParticleAxes;
    const ParticleEmitterEntry description[] = {{EmitterFlag::BaseValue, ParticleAxes::Setup, 0, 0x20, 100, 0, 0, 0, {}},
                                                {EmitterFlag::BaseValue, Y, 60 * 256, 0, 0, 0, 0, 0, {}},
                                                {EmitterFlag::BaseValue, Z, 100 * 256, 0, 0, 0, 0, 0, {}},
                                                {EmitterFlag::BaseValue, SizeA, 4096, 0, 0, 0, 0, 0, {}},
                                                {}};
    ASSERT_TRUE(Particle_Birth(scene.level.icons->groups[ids::IconGroup::Smoke], description));
    // The aspect is global, so it is put back before the lambda returns. It is set ahead of look
    // and begin so that both run with the new one.
    const auto widthAt = [&scene](int aspect) {  // index in `PictureShapes`
        const int before = std::exchange(g_rendererOptions.aspect, aspect);
        scene.look(0, {0, 60, 0}, {0, 60, 100});
        scene.begin();
        const u32* const packet = scene.game.drawBuffer->primitives.cursor;
        Particles_DrawAllViews(scene.game);
        g_rendererOptions.aspect = before;
        // Words 2 and 4 of the packet are its first two corners, with x in the lower 16 bits.
        return i16(packet[4]) - i16(packet[2]);
    };
    const i32 width = widthAt(0);
    ASSERT_GT(width, 40);
    // A point of the picture gets wider with the screen, so a shape needs fewer of them: from 4:3
    // to 16:9 the factor is (4/3) / (16/9) = 3/4.
    EXPECT_NEAR(widthAt(1), width * 3 / 4, 1);
    // This is 3/4 applied twice, which fits a screen of 64:27.
    EXPECT_NEAR(widthAt(3), width * 9 / 16, 1);
}

TEST_F(EffectPictures, MarksOverKartsKeepTheirShapeOnWideScreens) {
    constexpr u8 Opening = 3, Closing = 12;  // values of `Driver::chasePulse`
    ModelScene scene;
    Driver& driver = scene.addKart(CharacterId::Dax, {0, 0, 300}, 0);
    driver.chaseWeapon = Weapon::Missile;
    scene.game.iconTable[itemIcon(Weapon::Missile, false)] = scene.level.icons->groups[ids::IconGroup::Smoke]->icons[0];
    // At 4:3 the mark is 16 points wide for the first pulse and 32 for the second; at 16:9 that
    // becomes 12 and 24.
    for (const auto& [pulse, width] : {std::pair{Opening, 16}, std::pair{Closing, 32}})
        for (const int aspect : {0, 1}) {  // 4:3 and 16:9
            const int before = std::exchange(g_rendererOptions.aspect, aspect);
            scene.look(0, {0, 60, 0}, {0, 0, 300});
            scene.begin();
            const u32* const packet = scene.game.drawBuffer->primitives.cursor;
            driver.chasePulse = pulse;
            Hud_DrawChaseWarning(&driver);
            g_rendererOptions.aspect = before;
            EXPECT_EQ(i16(packet[4]) - i16(packet[2]), aspect ? width * 3 / 4 : width) << int(pulse);
        }
}

TEST_F(EffectPictures, SkidMarksDarkenTheRoad) {
    ModelScene scene;
    // The frames of a lane follow its header, which the + 1 skips.
    const NavFrame* const lane = reinterpret_cast<const NavFrame*>(scene.level.lanes[0].get() + 1);
    const SVec3 &from = lane[2].position, &to = lane[6].position;
    Driver& driver = scene.addKart(CharacterId::Dax, {to.x, to.y, to.z}, 0);
    scene.look(0, {from.x, from.y + 200, from.z}, {to.x, to.y, to.z});
    for (int i = 0; i < 8; ++i)
        for (int side = 0; side < 2; ++side) {
            const auto at = [&](int step, int across) {
                // The marks cover the second half of the way: step 0 is at 8/16 and step 8 at
                // 16/16, the place of the kart. Each piece ends where the next one begins.
                const auto part = [&](i16 a, i16 b) { return a + (b - a) * (step + 8) / 16; };
                return SVec3{i16(part(from.x, to.x) + across), i16(part(from.y, to.y)), i16(part(from.z, to.z) + across)};
            };
            // The tracks run from -33 to -24 and from 24 to 33, each 9 wide and mirrored about the
            // middle.
            const int inner = side ? 24 : -33;
            driver.skids[i][side] = {at(i, inner), at(i, inner + 9), 0x40, 1};
        }
    CapturedPicture frames[2];
    for (int i = 0; i < 2; ++i) {
        scene.begin();
        if (i) Skids_Draw(scene.game.threadBuckets[Bucket::Player].first, scene.game.viewRecords[0]);
        drawLevel(scene);
        frames[i] = picture(scene);
    }
    writeForLooking(frames[1], "effect_skids");
    EXPECT_GT(differences(frames[0], frames[1]), 20);
}

TEST_F(EffectPictures, FlagCoversTheScreenWhileLoading) {
    ModelScene scene;
    background(scene.game, {255, 0, 255});
    scene.begin();
    scene.game.renderFlags |= RenderFlag::Transition;
    Globals().loadStep = LoadStep::Files;
    scene.game.frameTicks = 32;
    LoadingFlag_Draw(scene.game);
    const CapturedPicture flag = picture(scene);
    writeForLooking(flag, "effect_flag");
    // The background is magenta, with red at 255 and green at 0. The flag's red and green stay
    // within 40 of each other, so a gap at a sampled point fails here.
    for (int y = 0; y < 216; y += 5)
        for (int x = 0; x < 512; x += 3) ASSERT_LT(std::abs(pixelOf(flag, x, y).red - pixelOf(flag, x, y).green), 40) << x << " " << y;
    expectPicture(flag, "effect_flag", 6);
}
