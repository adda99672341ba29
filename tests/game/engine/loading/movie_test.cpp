/*
 * Plays small films that are encoded here and written to a scratch folder, either inside an
 * archive or as `TEST.STR`. Most of them are plain grey pictures that get brighter, so the
 * brightness drawn by `shade` tells which picture was decoded. Other tests check the packet that a
 * menu panel draws, the wait for the sound, and how many frames the full-screen movie takes. A
 * film has to be opened before pictures can be decoded, and its texture id is 0 until the first
 * one.
 */
#include "core/ids/game_mode.h"
#include "core/ids/level.h"
#include "game/draw/fx/view_fade.h"
#include "game/draw/movie_preview.h"
#include "game/engine/loading/movie.h"
#include "menu/screens/movie_screen.h"
#include "psx/disc/assets.h"
#include "psx/disc/disc.h"
#include "psx/gpu/link_bridge.h"
#include "psx/spu/xa_stream.h"
#include "renderer/vram.h"
#include "tests/renderer/stage.h"
#include "tests/support/console_static.h"
#include "tests/support/paper.h"
#include "tests/support/places.h"
#include "tests/support/sound.h"
#include "tools/testdisc/movie_encoder.h"
#include <fstream>
#include <gtest/gtest.h>

namespace {
constexpr int Width = 32, Height = 16;

// Puts `before` empty sectors ahead of the film, so in an archive it begins at the sector with
// that number. Pictures are numbered from 1, but their grey is `i * 64` with `i` from 0.
void writeMovie(const std::string& path, int frames, std::size_t before, int width = Width, int height = Height) {  // the first five frames get brighter
    std::ofstream out(path, std::ios::binary);
    out << std::string(before * 2048, '\0');
    for (int i = 0; i < frames; ++i)
        for (const std::vector<u8>& sector : Encoder_Sectors(Encoder_Frame(width, height, 1,
                                                                           [&](int, int) {
                                                                               return MovieColour{i * 64.0, i * 64.0, i * 64.0};
                                                                           }),
                                                             u32(i + 1), width, height))
            out.write(reinterpret_cast<const char*>(sector.data()), std::streamsize(sector.size()));
}
}  // namespace

class Movies : public Stage {
protected:
    int shade() {  // brightness of the movie's present picture, from 0 to 3
        const VramRect paper = {40, 40, Width, Height};
        DrawSplit& film = split();
        // Draws into a known place of the video memory instead of the display, so that the pixels
        // can be read back after `flush`.
        film.drawsToDisplay = false;
        film.target = paper;
        film.texture = Movie_TextureId();
        film.textureWidth = Width, film.textureHeight = Height;
        texturedQuad(0, 0, Width, Height, {TextureKind::Plain, 0, 0, 0, 0, Width, Height});
        flush();
        u16 pixels[Width * Height];
        Vram_ReadRect(pixels, paper.x, paper.y, paper.width, paper.height);
        // Looks at the middle pixel and its lowest five bits, one colour channel. A grey of 128 is
        // 16 there, and 16 / 8 gives 2, the index of the picture. From the fourth picture on the
        // result stays 3.
        return (pixels[8 * Width + 16] & 31) / 8;
    }
};

TEST_F(Movies, SmallOnesPlayAgainAndAgain) {
    const ScratchFolder folder;
    Disc_FindInFolder("");
    std::filesystem::create_directory(folder / "assets");
    writeMovie(folder / "assets/BIGFILE.BIG", 4, 3);
    writeMovie(folder / "assets/TEST.STR", 2, 0);
    Assets_LocateGameFolder(folder.path().string());

    EXPECT_FALSE(Movie_DecodeToTexture()) << "nothing is open";
    EXPECT_FALSE(Movie_OpenBigfileEntry({-1, 0}, 3));
    // The film begins at sector 3, and the size is far more than it needs. The last argument
    // limits it to three pictures, so after 0, 1, 2 it starts again and the fourth is not seen.
    ASSERT_TRUE(Movie_OpenBigfileEntry({3, 1 << 20}, 3));
    for (const int expected : {0, 1, 2, 0, 1}) {
        ASSERT_TRUE(Movie_DecodeToTexture());
        EXPECT_EQ(shade(), expected);
    }
    EXPECT_EQ(Movie_Width(), Width);

    ASSERT_TRUE(Movie_OpenTestStr());
    EXPECT_EQ(Movie_TextureId(), 0u);
    // `TEST.STR` has two pictures and does not start again, so the third call fails.
    EXPECT_TRUE(Movie_DecodeToTexture() && Movie_DecodeToTexture());
    EXPECT_FALSE(Movie_DecodeToTexture()) << "the film ends";
    Movie_Close();
}

// A movie must not show pictures of the next movie in the archive.
TEST_F(Movies, SmallOnesKeepToTheirOwnEntry) {
    const ScratchFolder folder;
    Disc_FindInFolder("");
    std::filesystem::create_directory(folder / "assets");
    writeMovie(folder / "assets/BIGFILE.BIG", 4, 3);
    Assets_LocateGameFolder(folder.path().string());

    constexpr u32 Sector = 2048;  // each picture uses one sector
    // Sector 0 holds zeros, and the film does not begin until sector 3, although this range
    // reaches up to it.
    EXPECT_FALSE(Movie_BeginsIn({0, 3 * Sector}));
    EXPECT_TRUE(Movie_BeginsIn({3, 2 * Sector}));
    // No limit on pictures is given here, so the size of the entry must end the film: two sectors
    // are two pictures, though two more follow in the archive.
    ASSERT_TRUE(Movie_OpenBigfileEntry({3, 2 * Sector}, 0));
    for (const int expected : {0, 1, 0, 1}) {
        ASSERT_TRUE(Movie_DecodeToTexture());
        EXPECT_EQ(shade(), expected);
    }
    Movie_Close();
}

TEST_F(Movies, PanelOfAMenuShowsThem) {
    const FreshGame game;
    const ScratchFolder folder;
    std::filesystem::create_directory(folder / "assets");
    writeMovie(folder / "assets/BIGFILE.BIG", 2, 0, 176, 80);
    Assets_LocateGameFolder(folder.path().string());

    static auto& packets = Console_Static<u32[32]>();
    PsxBridge_Reset();
    // Packets are linked by tokens instead of pointers, so their memory must be registered before
    // anything is drawn into it.
    PsxBridge_RegisterRange("packets", packets, sizeof packets);
    Game().drawBuffer = &Game().displayBuffers[0];
    Game().drawBuffer->primitives.cursor = packets;
    u32 entry = OtEnd;
    // An entry at sector -1 has no film, so the list stays empty.
    MoviePreview_Draw({100, 50, 176, 75}, {{-1, 0}, 0, nullptr}, &entry, 0);
    EXPECT_EQ(entry, OtEnd);
    MoviePreview_Draw({100, 50, 176, 75}, {{0, 1 << 20}, 2, nullptr}, &entry, 0);
    ASSERT_NE(Movie_TextureId(), 0u);
    EXPECT_EQ(PsxBridge_HostPointerForToken(entry), packets);
    EXPECT_EQ(packets[1], 0xB1000000 | Movie_TextureId());
    // The size is that of the film, 176 x 80, and not the panel's height of 75. The position is
    // the panel's corner (100, 50) moved by (3, 2).
    EXPECT_EQ(packets[2], 176u | 80u << 16);
    EXPECT_EQ(packets[4], 103u | 52u << 16);
    MoviePreview_Leave();
    EXPECT_EQ(Movie_TextureId(), 0u);
    PsxBridge_Reset();
}

TEST_F(Movies, PicturesWaitForTheirSound) {
    // These sectors keep the 8 bytes of subheader ahead of their contents, 2336 bytes in all. The
    // subheader is four bytes written twice, and here it marks a sector as sound.
    constexpr std::size_t Sector = 2336, Data = 8;
    constexpr char Sound[] = {1, 1, 0x64, 1, 1, 1, 0x64, 1};
    const FreshGame game;
    const FreshSpu silence;
    const ScratchFolder folder;
    std::filesystem::create_directory(folder / "assets");
    Assets_LocateGameFolder(folder.path().string());
    std::ofstream out(folder / "assets/TEST.STR", std::ios::binary);
    const std::vector<u8> picture = Encoder_Frame(Width, Height, 1, [](int, int) { return MovieColour{}; });
    for (u32 number = 1; number <= 8; ++number) {
        // Two sound sectors go ahead of each picture, so the stream has sound to set the pace.
        for (int twice = 0; twice < 2; ++twice) out << std::string(Sound, Data) << std::string(Sector - Data, '\0');
        for (const std::vector<u8>& sector : Encoder_Sectors(picture, number, Width, Height))
            out << std::string(Data, '\0') << std::string(sector.begin(), sector.end()) << std::string(Sector - Data - sector.size(), '\0');
    }
    // Writes out what is still buffered before the film is opened.
    out.close();

    ASSERT_TRUE(Movie_OpenTestStr());
    for (int pictures = 0; pictures < 3; ++pictures) {
        EXPECT_FALSE(Movie_IsAhead(0)) << pictures;
        ASSERT_TRUE(Movie_DecodeToTexture());
    }
    // No sound has been played so far, so after three pictures the film is ahead. A fifth of a
    // second of sound lets it go on.
    EXPECT_TRUE(Movie_IsAhead(0));
    EXPECT_TRUE(XaStream_IsActive());
    Sound_Record(AudioRate / 5);
    EXPECT_FALSE(Movie_IsAhead(0));
    Movie_Close();
    EXPECT_FALSE(XaStream_IsActive());
}

TEST_F(Movies, TheLongOneFillsTheScreenAndLeadsBack) {
    Disc_FindInFolder("");  // otherwise the test disc's own movie would be used
    const FreshSpu silence;
    Paper paper;
    const ScratchFolder folder;
    std::filesystem::create_directory(folder / "assets");
    Assets_LocateGameFolder(folder.path().string());
    // Counts the frames from opening the screen until it asks for a level, which must be the main
    // menu. -1 stands for no request, and the limit of 100 frames turns a screen that never leaves
    // into a failure.
    const auto framesUntilLeft = [&] {
        Globals().pendingModeArg = -1;
        Globals().loadStep = ids::LoadStep::None;
        MovieScreen_Open();
        int frames = 0;
        for (; Globals().pendingModeArg < 0 && frames < 100; ++frames) {
            paper.clear();
            MovieScreen_Run(Globals().pendingMenu ? Globals().pendingMenu : Globals().activeMenu);
            View_StepFades(Game());
        }
        EXPECT_EQ(Globals().pendingModeArg, ids::Level::MainMenu);
        return frames;
    };
    constexpr int Pictures = 6, Fade = 16;
    Game().playerCount = 1;
    Game().frameTicks = 32;
    // The run without a film measures what the screen takes anyway. Six pictures and a fade of 16
    // frames must then add 22 frames, give or take 2.
    const int without = framesUntilLeft();
    EXPECT_LT(without, 5 + Fade) << "a disc that has none holds nobody";
    writeMovie(folder / "assets/TEST.STR", Pictures, 0);
    const int with = framesUntilLeft();
    EXPECT_GE(with, without + Pictures + Fade - 2);
    EXPECT_LE(with, without + Pictures + Fade + 2);

    // Ten sectors for each picture make 15 pictures a second, also without sound.
    std::ifstream in(folder / "assets/TEST.STR", std::ios::binary);
    // Puts nine empty sectors after each sector of the film. At 150 sectors a second each picture
    // now lasts two frames instead of one, so six pictures need about six frames more.
    std::string film, sector(2048, '\0');
    while (in.read(sector.data(), std::streamsize(sector.size()))) film += sector + std::string(9 * sector.size(), '\0');
    // The same file is written again below, so reading has to be finished first.
    in.close();
    std::ofstream(folder / "assets/TEST.STR", std::ios::binary) << film;
    EXPECT_GE(framesUntilLeft(), with + Pictures - 2);
}
