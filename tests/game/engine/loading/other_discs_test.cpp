// Plays the game on variants of the test disc (`tools/testdisc/variant.h`).
#include "core/ids/archive.h"
#include "core/ids/text.h"
#include "game/asks/menus.h"
#include "game/engine/driver.h"
#include "game/engine/formats/frame_reader.h"
#include "game/engine/formats/glyph_search.h"
#include "game/engine/formats/model_gate.h"
#include "game/engine/loading/bigfile.h"
#include "game/engine/loading/disc_survey.h"
#include "game/engine/loading/track_films.h"
#include "game/engine/text/game_text.h"
#include "game/world/race/checkpoints.h"
#include "renderer/vram.h"
#include "tests/support/places.h"
#include "tests/support/running_game.h"

using namespace ids;

namespace {
// Points in the first frame of a kart's model, which must be the same on every disc.
std::vector<SVec3> shapeOf(const Driver* driver) {
    // A missing driver, model or animation gives no points, and `isSame` does not accept an empty
    // list, so a kart without a model cannot pass.
    const ModelRecord* const model = driver && driver->kartInstance ? driver->kartInstance->model.get() : nullptr;
    const ModelLod* const lod = model && model->lodCount > 0 ? model->lods.get() : nullptr;
    if (!lod || !lod->animationCount) return {};
    const ModelAnimation& animation = *lod->animations[0];
    // The frames lie directly behind the animation's header.
    FrameReader reader(*reinterpret_cast<const ModelFrame*>(&animation + 1), animation.packing);
    std::vector<SVec3> points;
    // The first word is not a command. Colour commands and those that reuse an old vertex take no
    // point from the frame, so calling `next` for them would shift all later points.
    for (const u32* command = lod->commands + 1; *command != ModelCommand::End; ++command)
        if (*command > ModelCommand::LastColour && !(*command & ModelCommand::OldVertex)) points.push_back(reader.next());
    return points;
}
bool isSame(const std::vector<SVec3>& a, const std::vector<SVec3>& b) {
    return a.size() == b.size() && !a.empty() && std::memcmp(a.data(), b.data(), a.size() * sizeof a[0]) == 0;
}

// Share of a level's texture pixels that are in video memory now, from 0 to 1. Moving textures can lower the share.
double texturesThere(i32 level) {
    const std::vector<u8> file = Bigfile_ReadEntryAlloc(Archive::level(level)).value();
    u32 size = 0;
    std::size_t there = 0, all = 0;
    // Walks through the list of images: a word with the size, then that many bytes with the
    // image's header and its pixels. A size of zero ends it.
    for (std::size_t at = 4; at + 4 < file.size(); at += size) {
        std::memcpy(&size, &file[at], 4);
        at += 4;
        if (!size) break;
        VramImage image;
        std::memcpy(&image, &file[at], sizeof image);
        for (int i = 0; i < image.width * image.height; ++i) {
            u16 pixel;
            std::memcpy(&pixel, &file[at + sizeof image + 2 * std::size_t(i)], 2);
            // The pixels are stored row by row, so with a width of 64 pixel 130 is in row 2,
            // column 2 of the image.
            there += g_vramMirror[image.y + i / image.width][image.x + i % image.width] == pixel;
            ++all;
        }
    }
    // A file without images counts as 0, so it fails the check instead of dividing by zero.
    return all ? double(there) / double(all) : 0;
}

class OtherDiscs : public RunningGame {
protected:
    using Shapes = std::vector<std::vector<SVec3>>;
    static constexpr i32 Race = Level::DustbowlGorge, Hub = Level::DriftwoodShore;

    // The usual disc must be chosen before the survey, which would otherwise describe the variant.
    void TearDown() override {  // uses the usual disc again for the next tests
        Disc_UseCandidate(TestDisc_Image().string());
        DiscSurvey_Run();
        RunningGame::TearDown();
    }
    static Shapes race() {
        constexpr int Frames = 60;
        GameState& game = Game();
        game.playerCount2 = 1;
        game.gameMode = GameMode::Adventure;
        go(Race);
        // EXPECT is used because ASSERT returns without a value and so cannot stand in a function
        // that returns one.
        for (int frame = 0; frame < Frames; ++frame) EXPECT_TRUE(Game_RunPass());
        Shapes shapes;
        for (const Ptr<Driver> driver : game.drivers) shapes.push_back(shapeOf(driver));
        return shapes;
    }
    static void leaveForHub() {  // leaves the race as QUIT in the pause menu does
        // Tries to open the pause menu in each pass until the race lets it, and plays on in
        // between.
        for (int frame = 0; !PauseMenu_Open(); ++frame) ASSERT_TRUE(frame < MostPasses && Game_RunPass());
        for (int frame = 0; frame < 5; ++frame) ASSERT_TRUE(Game_RunPass());
        go(Hub);
    }
    // Goes the whole way on one disc: main menu, race, hub. `usual` and `s_quit` must come from
    // the usual disc beforehand, since they are what this disc is compared with.
    static void playOn(const std::string& disc, const Shapes& usual) {
        start(disc);
        ASSERT_EQ(Game().levelId, Level::MainMenu);
        EXPECT_STREQ(Text_LookupString(Text::PauseQuit), s_quit.c_str());
        const Shapes shapes = race();
        ASSERT_EQ(Game().levelId, Race);
        ASSERT_EQ(shapes.size(), 8u);
        for (std::size_t kart = 0; kart < shapes.size(); ++kart) EXPECT_TRUE(isSame(shapes[kart], usual[kart])) << "kart " << kart;
        EXPECT_GT(Globals().activeVoices.count, 0) << "no sound";
        const std::span<const Checkpoint> way = Track_Checkpoints(Game().level);
        // `next` is used as an index in the next line, so it is checked first. The distance has to
        // fall from one checkpoint to the next.
        ASSERT_LT(way[1].next, way.size());
        EXPECT_LT(way[way[1].next].distance, way[1].distance) << "the way leads backwards";
        leaveForHub();
        ASSERT_EQ(Game().levelId, Hub);
        // Leaves a tenth for textures that have moved since the level was loaded.
        EXPECT_GT(texturesThere(Hub), 0.9);
    }
    static inline std::string s_quit;
};
}  // namespace

TEST_F(OtherDiscs, ArePlayedFromTheBootToAHub) {
    constexpr u32 Seeds[] = {511, 1872583848, 794921487};  // 511: changes all parts from VariantPart::Headers to VariantPart::Sizes
    s_quit = Text_LookupString(Text::PauseQuit);
    // Raced before the first variant is started, so these shapes are the measure for all seeds.
    const Shapes usual = race();
    const ScratchFolder folder;
    const std::string disc = folder / "other.bin";
    for (const u32 seed : Seeds) {
        SCOPED_TRACE("testdisc --variant " + std::to_string(seed));
        ASSERT_EQ(std::system((Places_Program("testdisc").string() + " --measured --variant " + std::to_string(seed) + " " + disc).c_str()), 0);
        playOn(disc, usual);
    }
}

TEST_F(OtherDiscs, NoTrackShowsTheFilmOfAnother) {
    constexpr u32 Films = 8192, NextTracks = 2u << 22;
    // The usual disc has a film for this track, so the missing film below is due to the variant.
    EXPECT_TRUE(TrackFilm_Of(Race));
    const ScratchFolder folder;
    const std::string disc = folder / "other.bin";
    // The variant's number joins both changes as bits: 8192 + 8388608 = 8396800.
    ASSERT_EQ(std::system((Places_Program("testdisc").string() + " --variant " + std::to_string(Films | NextTracks) + " " + disc).c_str()), 0);
    start(disc);
    EXPECT_FALSE(TrackFilm_Of(Race));
}
