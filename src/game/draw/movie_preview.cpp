/*
 * Shows a small movie in a menu panel, or a still picture while no movie picture is ready.
 * MoviePreview_Draw runs in each frame: it opens, decodes or closes the movie through `s_state`,
 * then adds the picture and the box around it. Movie_AddPicture draws a whole movie picture and
 * doesn't use that state.
 */
#include "game/draw/movie_preview.h"

#include "game/engine/fixed_math.h"
#include "game/engine/game_globals.h"
#include "game/engine/loading/movie.h"
#include "game/engine/picture/menu_box.h"
#include "psx/gpu/link_bridge.h"
#include "psx/gpu/widescreen.h"

#include <algorithm>
#include <array>

static constexpr i16 PanelsWidth = 512, PanelsHeight = 216;
static constexpr i16 Left = 3, Top = 2, Right = 173, Bottom = 73;  // edges of the movie's shown part, in texels
static constexpr int PictureWidth = Right - Left;

// Opening lasts until the first picture is decoded; Playing then stays until the movie is closed.
static enum { Idle, Opening, Playing } s_state;
static i32 s_startSector;

void MoviePreview_Leave() {
    // Closes only a movie that was opened here, so repeated calls do no harm to one that something
    // else plays.
    if (s_state != Idle) Movie_Close();
    s_state = Idle;
}

static bool canPlay(const ScreenRect& panel, const MovieRow& row) {
    // The whole panel must be on the screen: x 350 with width 176 ends at 526, beyond 512, so the
    // movie is closed.
    return row.film.sector >= 0 && panel.x >= 0 && panel.y >= 0 && panel.x + panel.width <= PanelsWidth && panel.y + panel.height <= PanelsHeight;
}

static void play(const MovieRow& row) {
    // The start sector identifies the movie. Another row's movie must be closed before the new one
    // can be opened.
    if (s_state != Idle && s_startSector != row.film.sector) MoviePreview_Leave();
    s_startSector = row.film.sector;
    if (s_state == Idle) {
        s_state = Opening;
        Movie_OpenBigfileEntry(row.film, row.frameLimit);
    }
    // Movies are played at 30 frames a second.
    const bool isShownAgain = fps60Mode && (Game().frameCount & 1);
    // On a repeated frame nothing is decoded and the state stays, so the last picture is drawn
    // once more.
    if (!isShownAgain && Movie_DecodeToTexture()) s_state = Playing;
}

struct MoviePart {  // part of a picture, in texels; width and height: of the whole picture
    int left, top, right, bottom, width, height;
};

// The quad's texture is the movie's picture, not a part of the video memory.
static void addPicture(const ScreenRect& rect, const MoviePart& part, u32* entry) {
    static constexpr u32 Override = 0xB1000000, Plain = (PolyCode::FT4 | 1) << 24;
    const auto at = [](int x, int y) { return u32(u16(x)) | u32(u16(y)) << 16; };
    const auto uv = [](int u, int v) { return u32(u | v << 8); };
    const int right = rect.x + rect.width, bottom = rect.y + rect.height;
    // The first two words select the movie's texture and size for the quad, and the last two end
    // that selection, so later packets use video memory again. Bit 0 of the quad's code draws the
    // texture without a colour.
    const std::array words{Override | Movie_TextureId(),
                           at(part.width, part.height),
                           Plain,
                           at(rect.x, rect.y),
                           uv(part.left, part.top),
                           at(right, rect.y),
                           uv(part.right, part.top),
                           at(rect.x, bottom),
                           uv(part.left, part.bottom),
                           at(right, bottom),
                           uv(part.right, part.bottom),
                           Override,
                           0u};
    // The packet goes to the head of the entry's list: its header takes the old link and, in the
    // top byte, the count of 13 words, before the entry is pointed at it.
    PrimArena& arena = Game().drawBuffer->primitives;
    u32* const packet = arena.cursor;
    arena.cursor = packet + 1 + words.size();
    *packet = (*entry & OtEnd) | u32(words.size()) << 24;
    std::copy(words.begin(), words.end(), packet + 1);
    *entry = PsxBridge_TokenForHostPointer(packet);
}

void Movie_AddPicture(const ScreenRect& rect, u32* entry) {
    constexpr int Last = 255;  // texture coordinates are bytes, so the whole picture counts as 255 texels wide and high
    addPicture(rect, {0, 0, Last, Last, Last, Last}, entry);
}

static ScreenRect frameOf(const ScreenRect& panel) {
    // A factor of 2048 keeps all 170 units. With 1536 the picture is 127 wide, starts 21 further
    // right to stay centred, and the frame is 127 + 6 = 133 wide.
    const int width = PictureWidth * Widescreen_Factor2048() / 2048;
    return {i16(panel.x + (PictureWidth - width) / 2), panel.y, i16(width + 2 * Left), panel.height};
}

static void addPicture(const ScreenRect& panel, u32* entry) {
    const ScreenRect frame = frameOf(panel);
    const ScreenRect inside{i16(frame.x + Left), i16(panel.y + Top), i16(frame.width - 2 * Left), Bottom - Top};
    addPicture(inside, {Left, Top, Right, Bottom, Movie_Width(), Movie_Height()}, entry);
}

bool MoviePreview_Draw(const ScreenRect& panel, const MovieRow& row, u32* entry, u16 boxFlags) {
    if (canPlay(panel, row))
        play(row);
    else
        MoviePreview_Leave();
    static constexpr IconColours Natural{{0x808080, 0x808080, 0x808080, 0x808080}};
    static constexpr i32 FullSize = 4096;
    // The movie must be at least 173 by 73 texels, or the shown part would reach past its picture;
    // a smaller one falls back to the still.
    if (s_state == Playing && Movie_Width() >= Right && Movie_Height() >= Bottom)
        addPicture(panel, entry);
    else if (row.still)
        Prim_AddIconGT4(row.still, panel.x + Left, panel.y + Top, Game().drawBuffer->primitives, entry, Natural, 0, FullSize);
    else
        return false;
    Menu_DrawBox(frameOf(panel), boxFlags, entry);
    return true;
}
