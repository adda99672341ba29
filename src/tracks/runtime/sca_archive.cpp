/*
 * Checks a music file from the outside in: first the chunks, then the sample tables of the bank,
 * then the song data down to the single commands of its tracks. The steps fill one ScaView in this
 * order, and later steps rely on what earlier ones have checked. A failed check leaves the whole
 * chain and becomes the error text of `Sca_Validate`.
 */
#include "tracks/runtime/sca_archive.h"

#include "core/refusal.h"
#include "game/engine/sound/sound_format.h"

#include <cstddef>
#include <cstring>
#include <set>

namespace {
constexpr std::size_t MostBytes = 1 << 20, BankHeaderBytes = 2048, MostSongBytes = 65536;
// The count and 1023 sample numbers make 1024 values of 2 bytes, which exactly fill the bank's
// header of 2048 bytes.
constexpr u32 MostSamples = 1023, MostOffset = 0x8000;
constexpr const char* BadSong = "SCA CSEQ song or sequence is invalid";

template <class Value> Value readAt(Bytes data, std::size_t at, const char* refusal) {
    // The first test keeps the subtraction from wrapping, and no sum is formed that could
    // overflow. The value is then copied bytewise, because `at` needn't be aligned for its type.
    Refuse_If(at > data.size() || data.size() - at < sizeof(Value), refusal);
    Value value;
    std::memcpy(&value, data.data() + at, sizeof value);
    return value;
}
u32 halfAt(Bytes data, std::size_t index) { return readAt<u16>(data, index * 2, BadSong); }
// Rounds up to a multiple of 4: 5 becomes 8, and 8 stays 8.
std::size_t aligned(std::size_t at) { return (at + 3) & ~std::size_t(3); }
}  // namespace

u32 ScaView::sampleId(u32 index) const { return index < sampleCount ? halfAt(bank, 1 + index) : 0; }
u32 ScaView::sampleSize(u32 index) const { return index < sampleCount ? halfAt(sizes, index) : 0; }

static ScaView readChunks(Bytes file) {
    constexpr std::size_t HeaderBytes = 8;
    Refuse_If(file.size() < 4 || file.size() > MostBytes, "SCA size out of range");
    Refuse_If(std::memcmp(file.data(), "SCA\1", 4) != 0, "Not an SCA version 1 file");
    ScaView view;
    const std::pair<const char*, Bytes*> kinds[] = {{"BANK", &view.bank}, {"SIZE", &view.sizes}, {"CSEQ", &view.song}};
    std::set<const char*> seen;
    for (std::size_t at = 4; at < file.size();) {
        const u32 length = readAt<u32>(file, at + 4, "Truncated SCA chunk header");
        const std::size_t start = at + HeaderBytes;
        // The read of the length has proved that the 8 header bytes lie in the file, so this
        // subtraction can't wrap.
        Refuse_If(length > file.size() - start, "SCA chunk runs past the file");
        // A chunk of another kind matches nothing here and is skipped.
        for (const auto& [kind, chunk] : kinds) {
            if (std::memcmp(file.data() + at, kind, 4) != 0) continue;
            Refuse_If(!seen.insert(kind).second, "Duplicate SCA chunk");
            *chunk = file.subspan(start, length);
        }
        // The last chunk may lack its padding: `at` then lands past the end, and the loop stops.
        at = aligned(start + length);
    }
    Refuse_If(seen.size() != std::size(kinds), "SCA needs BANK, CSEQ and SIZE");
    return view;
}

static void checkSamples(ScaView& view, u32 tableSize) {
    Refuse_If(view.bank.size() <= BankHeaderBytes, "SCA bank has no sample data");
    // Must be set before the loops below, since `sampleId` and `sampleSize` return 0 for an index
    // that isn't below it.
    view.sampleCount = halfAt(view.bank, 0);
    Refuse_If(!view.sampleCount || view.sampleCount > MostSamples, "SCA bank sample count out of range");
    std::set<u32> ids;
    for (u32 i = 0; i < view.sampleCount; ++i) {
        Refuse_If(view.sampleId(i) >= tableSize, "SCA sample id outside the HOWL table");
        Refuse_If(!ids.insert(view.sampleId(i)).second, "SCA bank repeats a sample id");
    }
    Refuse_If(view.sizes.size() != view.sampleCount * 2, "SCA SIZE does not match the bank");
    for (u32 i = 0; i < view.sampleCount; ++i) {
        Refuse_If(!view.sampleSize(i), "SCA sample has zero size");
        // A unit is 8 bytes and an ADPCM block is 16, so a whole number of blocks is an even
        // number of units.
        Refuse_If(view.sampleSize(i) % 2, "SCA sample size is not whole ADPCM blocks");
        view.units += view.sampleSize(i);
    }
    // Sizes of 2 and 4 units need 48 bytes after the header. Surplus data in the bank is accepted.
    Refuse_If(view.units * std::size_t(8) > view.bank.size() - BankHeaderBytes, "SCA sample data shorter than SIZE");
}

namespace {
class SongCheck {
public:
    explicit SongCheck(Bytes song) : m_song(song), m_deltasLeft(16 * song.size()) {}

    void checkSong(std::size_t at) {
        const std::size_t offsets = at + sizeof(SongHeader);
        const u32 count = readAt<u8>(m_song, at + offsetof(SongHeader, trackCount), BadSong);
        const std::size_t tracks = aligned(offsets + count * 2);
        // Track offsets count from the aligned end of the offset table, not from the start of the
        // song.
        for (u32 i = 0; i < count; ++i) checkTrack(tracks + readAt<u16>(m_song, offsets + i * 2, BadSong));
    }

private:
    // Reads a time of 1 to 4 bytes, 7 bits in each, highest first; a set top bit means that
    // another byte follows. 0x81 0x00 gives 1 * 128 + 0 = 128. Values of 2^24 or more are refused,
    // which also keeps the next shift within 32 bits.
    u32 readDelta(std::size_t& at) {
        u32 delta = 0;
        for (int digits = 0;; ++digits) {
            Refuse_If(digits == 4 || !m_deltasLeft, BadSong);
            --m_deltasLeft;
            const u8 digit = readAt<u8>(m_song, at++, BadSong);
            delta = delta << 7 | (digit & 0x7F);
            Refuse_If(delta >> 24, BadSong);
            if (digit < 0x80) return delta;
        }
    }
    // Walks one track from its third byte, alternating between a time and a command, until the end
    // command. A track without that command runs into the end of the data and is refused.
    void checkTrack(std::size_t at) {
        static constexpr u8 Lengths[] = {1, 2, 2, 1, 2, 3, 2, 2, 2, 2, 2};  // length of each command in bytes, including the command's own byte
        constexpr u8 End = 3;
        bool hasTime = false;  // false: the track takes no time, and the file is refused
        for (at += 2;;) {
            hasTime |= readDelta(at) != 0;
            const u8 command = readAt<u8>(m_song, at, BadSong);
            Refuse_If(command >= std::size(Lengths), BadSong);
            at += Lengths[command];
            Refuse_If(at > m_song.size(), BadSong);
            if (command == End) break;
        }
        Refuse_If(!hasTime, BadSong);
    }

    const Bytes m_song;
    // Limits the time that a small file with overlapping tracks can take.
    std::size_t m_deltasLeft;
};
}  // namespace

static void checkSong(ScaView& view, u32 tableSize) {
    const auto header = readAt<SongBankHeader>(view.song, 0, "SCA CSEQ too short");
    Refuse_If(header.size < sizeof header || header.size > MostSongBytes || header.size > view.song.size(), "SCA CSEQ size out of range");
    Refuse_If(!header.songCount, "SCA CSEQ has no song");
    const std::size_t drums = sizeof header + header.instrumentCount * sizeof(SongInstrument), songs = drums + header.drumCount * sizeof(SongDrum);
    const std::size_t end = songs + header.songCount * 2;
    Refuse_If(end >= header.size, "SCA CSEQ tables exceed its size");
    // Cut before `SongCheck` takes its copy of the span, so that offsets are held to the size in
    // the header even if the chunk is longer.
    view.song = view.song.first(header.size);

    const auto checkSample = [&](std::size_t at) {
        const u32 sample = readAt<u16>(view.song, at, BadSong);
        Refuse_If(sample >= MostOffset || sample >= tableSize, "SCA CSEQ sample outside the HOWL table");
    };
    for (u32 i = 0; i < header.instrumentCount; ++i) checkSample(sizeof header + i * sizeof(SongInstrument) + offsetof(SongInstrument, sample));
    for (u32 i = 0; i < header.drumCount; ++i) checkSample(drums + i * sizeof(SongDrum) + offsetof(SongDrum, sample));
    // One object serves all songs, so they share its limit on time bytes.
    SongCheck check(view.song);
    for (u32 i = 0; i < header.songCount; ++i) {
        const u32 offset = readAt<u16>(view.song, songs + i * 2, BadSong);
        Refuse_If(offset >= MostOffset, BadSong);
        check.checkSong(aligned(end) + offset);
    }
}

bool Sca_Validate(Bytes file, u32 tableSize, ScaView* view, std::string* error) {
    if (view) *view = {};
    return Refusal_Catch(error, [&] {
        ScaView checked = readChunks(file);
        checkSamples(checked, tableSize);
        checkSong(checked, tableSize);
        // Reached after every check has passed; after a failure the caller's view stays empty.
        if (view) *view = checked;
        return true;
    });
}
