/*
 * Walks through a movie's sectors, hands the sound to a callback and joins the chunks of each
 * picture in one buffer. For a loose file, `StreamFile_DetectLayout` finds the sector form that
 * the stream needs; a movie on the disc goes through the disc readers instead. `readSector` brings
 * each source into the same shape, subheader before data, so `readFrame` needn't know where a
 * sector came from.
 */
#include "psx/disc/movie_stream.h"

#include <algorithm>
#include <cstring>

using disc_sector::DataBytes, disc_sector::SubheaderBytes;

namespace {
struct StrSectorHeader {  // header of a sector that holds a part (`chunk`) of a movie picture
    u32 magic;
    u16 chunk, chunkCount;
    u32 frame, frameBytes;
    u16 width, height;
    u32 spare[3];
};
static_assert(sizeof(StrSectorHeader) == 32);
constexpr u32 Magic = 0x80010160, ChunkBytes = DataBytes - sizeof(StrSectorHeader);
constexpr u16 MostChunks = 10, MostWidth = 512, MostHeight = 240;

bool StrSector_ParseHeader(const u8* sector, StrSectorHeader* out) {
    std::memcpy(out, sector, sizeof *out);
    const bool chunk = out->magic == Magic && out->chunkCount >= 1 && out->chunkCount <= MostChunks && out->chunk < out->chunkCount;
    // The decoder needs a header of 8 bytes, so a shorter picture is refused. The upper bound
    // keeps the picture within its chunks: ten chunks of 2016 bytes hold at most 20160.
    const bool size = out->frameBytes > 7 && out->frameBytes <= out->chunkCount * ChunkBytes;
    return chunk && size && out->width >= 1 && out->width <= MostWidth && out->height >= 1 && out->height <= MostHeight;
}
}  // namespace

bool StreamFile_DetectLayout(std::FILE* file, MovieSectors* form) {
    static constexpr MovieSectors Forms[] = {{2352, 24}, {2336, 8}, {2048, 0}};
    static constexpr int SectorsToTry = 64;
    if (std::fseek(file, 0, SEEK_END) != 0) return false;
    const long size = std::ftell(file);
    for (const MovieSectors& candidate : Forms) {
        if (size <= 0 || size % candidate.sectorBytes) continue;
        // The first sectors may hold sound, so one without the magic number doesn't rule out a
        // form. A file that ends early does end the attempt.
        for (int i = 0; i < SectorsToTry; ++i) {
            u32 word;
            if (std::fseek(file, long(i) * candidate.sectorBytes + candidate.dataAt, SEEK_SET) != 0 || std::fread(&word, 4, 1, file) != 1) break;
            if (word != Magic) continue;
            *form = candidate;
            return true;
        }
    }
    return false;
}

bool MovieStream::rewind() {
    m_sector = m_part.first;
    return !m_file || std::fseek(m_file.get(), long(m_part.first) * m_form.sectorBytes, SEEK_SET) == 0;
}

// Where sectors are read without subheaders, `sector` gets zeros instead, so no sector counts as sound.
bool MovieStream::readSector(u8* sector) {
    if (m_sector >= m_part.end) return false;
    const u32 number = m_sector++;
    std::memset(sector, 0, SubheaderBytes);
    if (m_file) {
        u8 whole[disc_sector::RawBytes];
        if (std::fread(whole, 1, m_form.sectorBytes, m_file.get()) != m_form.sectorBytes) return false;
        // Forms with 2352 and 2336 bytes both have `before` 8, with `from` 16 and 0, and fill all
        // of `sector`. The form with 2048 bytes has `before` 0, so its data lands behind the
        // zeroed subheader.
        const u32 before = std::min(m_form.dataAt, SubheaderBytes), from = m_form.dataAt - before;
        std::memcpy(sector + SubheaderBytes - before, whole + from, std::min(m_form.sectorBytes - from, disc_sector::StreamBytes));
        return true;
    }
    if (!m_asStream) return Disc_ReadFileSectors(m_extent, number, 1, sector + SubheaderBytes);
    return DiscImage_ReadFileSectors(m_extent, number, 1, sector);
}

bool MovieStream::readFrame(MovieFrame& frame, MovieSound hear) {
    constexpr std::size_t Submode = 2;
    constexpr u8 Audio = 4;
    u8 sector[disc_sector::StreamBytes];
    const u8* const data = sector + SubheaderBytes;
    // Number of the chunk that must come next; 0 while no picture is under way.
    u32 next = 0;
    while (readSector(sector)) {
        if (sector[Submode] & Audio) {
            if (hear) hear(sector);
            continue;
        }
        StrSectorHeader header;
        if (!StrSector_ParseHeader(data, &header)) continue;
        const bool goesOn = next && header.chunk == next && header.frame == frame.number && header.frameBytes == frame.data.size();
        // A chunk from the middle of a picture whose start was missed or broken off is useless, so
        // wait for the next chunk 0.
        if (!goesOn && header.chunk) {
            next = 0;
            continue;
        }
        if (!goesOn) {
            // Moving the old buffer in and out lets its memory be used again for the new picture.
            frame = {header.frame, header.width, header.height, std::move(frame.data)};
            frame.data.assign(header.frameBytes, 0);
        }
        const u32 at = header.chunk * ChunkBytes;
        // The last chunk is seldom full: of 5000 bytes, chunk 2 begins at 4032 and brings 968. A
        // chunk that begins past the end still counts but copies nothing.
        if (at < header.frameBytes) std::memcpy(frame.data.data() + at, data + sizeof header, std::min(ChunkBytes, header.frameBytes - at));
        next = header.chunk + 1u;
        if (next == header.chunkCount) return true;
    }
    return false;
}
