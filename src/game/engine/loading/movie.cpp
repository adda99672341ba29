/*
 * Plays one film at a time, with all of its state in s_movie. Opening a film closes the one before
 * and hands a stream to begin; each request for a picture then reads a frame, decodes it to 16-bit
 * pixels and passes it to a texture or to video memory. "TEST.STR" plays once and feeds its sound
 * sectors to the XA player while its pictures are read. Films from the archive are silent and
 * loop. Movie_BeginsIn and Movie_TopOf look into an entry through a stream of their own, so the
 * running film isn't disturbed.
 */
#include "game/engine/loading/movie.h"

#include "game/engine/game_globals.h"
#include "game/engine/race_time.h"
#include "game/engine/sound/xa.h"
#include "psx/disc/assets.h"
#include "psx/disc/iso9660.h"
#include "psx/disc/movie_stream.h"
#include "psx/disc/video_frame.h"
#include "psx/spu/xa_stream.h"
#include "renderer/textures.h"
#include "renderer/vram.h"

#include <algorithm>
#include <utility>

static constexpr const char *TestName = "TEST.STR", *ArchiveName = "BIGFILE.BIG";
static constexpr i32 TestFrames = 4424;
// Both are negative, so that they can't be mistaken for a sector number and loops() can tell the
// films apart by the sign.
static constexpr i32 NoEntry = -1, TestEntry = -2;

namespace {
struct Movie {
    MovieStream stream;
    i32 entry = NoEntry;  // a small film's first sector in the archive, TestEntry or NoEntry
    i32 frameLimit = 0, framesRead = 0;
    MovieFrame frame{};
    std::vector<u16> pixels;
    u32 texture = 0;
    int textureWidth = 0, textureHeight = 0;
    bool sounds = false;

    bool loops() const { return entry >= 0; }
};
Movie s_movie;
}  // namespace

u32 Movie_TextureId() { return s_movie.texture; }
u32 Movie_FrameNumber() { return s_movie.frame.number; }
int Movie_Width() { return s_movie.frame.width; }
int Movie_Height() { return s_movie.frame.height; }

void Movie_Close() {
    // Sound and texture have to go before the reset, which forgets that they exist. Xa_Stop is
    // called only if this film started the sound.
    if (s_movie.sounds) Xa_Stop();
    Texture_Delete(s_movie.texture);
    s_movie = {};
}

static bool begin(MovieStream stream, i32 entry, i32 frameLimit) {
    s_movie.stream = std::move(stream);
    // On failure `entry` remains NoEntry, so the next attempt to open the same film isn't taken
    // for one that is already open.
    if (!s_movie.stream.isOpen()) return false;
    s_movie.entry = entry;
    s_movie.frameLimit = frameLimit;
    return true;
}

bool Movie_OpenTestStr() {
    if (s_movie.entry == TestEntry) return true;
    Movie_Close();
    // A separate file is preferred to the one on the disc.
    if (FileHandle file{Assets_Open(TestName)}) {
        MovieSectors form;
        return StreamFile_DetectLayout(file.get(), &form) && begin({std::move(file), form, {}}, TestEntry, TestFrames);
    }
    const auto file = Iso9660_FindPath(TestName);
    return file && begin({*file, true, {}}, TestEntry, TestFrames);
}

static MovieStream streamOf(const ArchiveEntry& entry) {
    if (entry.sector < 0) return {};
    // The size is rounded up to whole sectors: an entry one byte longer than a sector takes two,
    // and `end` is first + 2.
    const u32 first = u32(entry.sector), end = first + (entry.size + disc_sector::DataBytes - 1) / disc_sector::DataBytes;
    if (FileHandle file{Assets_OpenBigfile()}) return {std::move(file), {disc_sector::DataBytes, 0}, {first, end}};
    const auto archive = Iso9660_FindPath(ArchiveName);
    return archive && first < DiscExtent_Sectors(*archive) ? MovieStream{*archive, false, {first, end}} : MovieStream{};
}

bool Movie_OpenBigfileEntry(const ArchiveEntry& entry, i32 frameLimit) {
    if (entry.sector < 0) return false;
    // The film goes on from where it is, and the new frameLimit is ignored.
    if (s_movie.entry == entry.sector) return true;
    Movie_Close();
    return begin(streamOf(entry), entry.sector, frameLimit);
}

static bool readFirst(const ArchiveEntry& entry, MovieFrame& frame) {
    constexpr u32 Sectors = 16;
    MovieStream stream = streamOf({entry.sector, std::min(entry.size, Sectors * disc_sector::DataBytes)});
    return stream.isOpen() && stream.readFrame(frame);
}

bool Movie_BeginsIn(const ArchiveEntry& entry) {
    MovieFrame frame{};
    return readFirst(entry, frame);
}

std::vector<u16> Movie_TopOf(const ArchiveEntry& entry) {
    constexpr std::size_t Part = 4;
    MovieFrame frame{};
    if (!readFirst(entry, frame)) return {};
    std::vector<u16> pixels(std::size_t(frame.width) * std::size_t(frame.height));
    if (!VideoFrame_Decode(frame.data, frame.width, frame.height, pixels.data())) return {};
    // Pixels are stored row by row, so the first quarter of them is the top of the picture: 320 x
    // 240 gives 76,800 pixels, of which 19,200 or 60 rows stay.
    pixels.resize(pixels.size() / Part);
    return pixels;
}

static bool rewind() {
    s_movie.framesRead = 0;
    return s_movie.stream.rewind();
}

// Plays a sector of the film's sound. If that sound isn't running yet, the sector starts it, on the channel that the sector names.
static void hear(const u8* sector) {
    // A volume of 255 becomes 32,640, which still fits into 16 bits.
    const i16 volume = i16(Globals().musicVolume << 7);
    if (!s_movie.sounds) s_movie.sounds = Xa_BeginSectorStream(sector[xa_sector::Channel], volume, volume);
    if (s_movie.sounds) XaStream_SubmitSector(sector);
}

static bool readFrame() {
    Movie& m = s_movie;
    if (!m.stream.isOpen()) return false;
    const bool atLimit = m.frameLimit && m.framesRead >= m.frameLimit;
    // With a limit of 3, the fourth call finds framesRead at 3, rewinds, and reads the first
    // picture again as number 1.
    if (atLimit && !(m.loops() && rewind())) return false;
    // A looping film that has ended is rewound once only, so a film without a readable picture
    // fails instead of looping here forever.
    if (!m.stream.readFrame(m.frame, m.loops() ? nullptr : hear) && !(m.loops() && rewind() && m.stream.readFrame(m.frame))) return false;
    ++m.framesRead;
    return true;
}

static bool decodeFrame() {
    const MovieFrame& frame = s_movie.frame;
    s_movie.pixels.resize(std::size_t(frame.width) * std::size_t(frame.height));
    return VideoFrame_Decode(frame.data, frame.width, frame.height, s_movie.pixels.data());
}

bool Movie_DecodeToVram(int x, int y) {
    if (!readFrame() || !decodeFrame()) return false;
    Vram_WriteRect(s_movie.pixels.data(), 0, 0, s_movie.frame.width, s_movie.frame.height, x, y);
    Vram_FlushIfPending();
    return true;
}

static void showInTexture() {
    Movie& m = s_movie;
    // The texture is made anew only when the size of the picture changes, which includes the first
    // picture after opening.
    if (m.textureWidth != m.frame.width || m.textureHeight != m.frame.height) {
        Texture_Delete(m.texture);
        m.texture = Texture_CreateRgba(m.frame.width, m.frame.height);
        m.textureWidth = m.frame.width, m.textureHeight = m.frame.height;
    }
    std::vector<u32> texels;
    texels.reserve(m.pixels.size());
    const u32 lowBits = m.loops() ? 0x070707 : 0;  // white is 255 in the small films, and 248 in "TEST.STR"
    for (const u16 pixel : m.pixels) {
        // Five bits become the upper five of eight, with red lowest. In small films the top three
        // bits are repeated below them: 31 gives 248 and then 255, 16 gives 128 and then 132.
        const u32 high = (pixel & 31u) << 3 | (pixel >> 5 & 31u) << 11 | (pixel >> 10 & 31u) << 19;
        texels.push_back(high | (high >> 5 & lowBits) | 0xFF000000);
    }
    Texture_UpdateRgba(m.texture, m.frame.width, m.frame.height, texels.data());
}

bool Movie_IsAhead(i32 passed) {
    constexpr u32 Sectors = 4;  // about a fifth of a second of stereo sound at 37,800 Hz
    constexpr i64 SectorsASecond = 150;
    // With sound, the sectors still waiting to be played show how far reading has run ahead.
    if (s_movie.sounds) return XaStream_WaitingSectors() > Sectors;
    // After 300 sectors the film counts as ahead until two seconds have passed. The products are
    // formed in 64 bits so that they don't overflow.
    return i64(s_movie.stream.sectorsRead()) * TicksPerSecond > passed * SectorsASecond;
}

// Clearing the flag makes `hear` start the sound again with the next sound sector.
void Movie_OnStateRestored() { s_movie.sounds = false; }

bool Movie_DecodeToTexture() {
    static constexpr int FramesToTry = 32;  // damaged pictures are skipped, but not endlessly
    // Each try reads on, so the sound of skipped pictures is still played. If no try succeeds, the
    // texture keeps the last good picture.
    for (int i = 0; i < FramesToTry && readFrame(); ++i) {
        if (!decodeFrame()) continue;
        showInTexture();
        return true;
    }
    return false;
}
