/*
 * Enlarges the files of a finished archive up to given sizes. Level data gets zeros behind it, and
 * picture lists get extra images in front of their own. The sound archive gets longer spare
 * samples and one more sample bank at its end. The sound function edits the tables in place and
 * appends the bank as its last step, because references into the blob have to hold until then.
 */
#include "full_size.h"

#include "archive_files.h"

#include "core/ids/archive.h"
#include "core/ids/level.h"
#include "core/ids/sound.h"
#include "game/engine/formats/icon_format.h"
#include "game/engine/sound/sound_format.h"
#include "samples.h"

namespace {
// bytes; largest known sizes on the game's own disc
constexpr u32 RaceBytes = 766928, HubBytes = 428032, PictureBytes = 458808;

// `hasMap`: the list of pointers follows the data in the same file
Blob filledLevel(const Blob& file, bool hasMap, u32 bytes) {
    // The first word counts the data bytes after it, and its top bit is a mark that is kept. The
    // zeros go between the data and the pointer list, so offsets within the data don't change. A
    // file of 1000 bytes with a target of 1203 gets 203 & ~3 = 200 bytes; one that is large enough
    // gets none.
    u32 size;
    std::memcpy(&size, file.data(), sizeof size);
    const u32 mark = size & 1u << 31, missing = file.size() < bytes ? (bytes - u32(file.size())) & ~3u : 0;
    const auto end = file.begin() + (hasMap ? std::ptrdiff_t(4 + size) : std::ptrdiff_t(file.size()));
    Blob out(file.begin(), end);
    out.resize(out.size() + missing);
    out.insert(out.end(), end, file.end());
    size = ((size & ~mark) + missing) | mark;
    std::memcpy(out.data(), &size, sizeof size);
    return out;
}

// The added images lie beside the level's own images in video memory, not over them.
Blob filledPictures(const Blob& file, u32 bytes) {
    constexpr u32 MostImages = 63;
    constexpr u16 Left = 512, Width = 128, Height = 256;
    constexpr u32 ImageBytes = sizeof(VramImage) + 2 * Width * Height;
    Blob out;
    Blob_Add(out, VramImageList);
    if (file.size() < 8 || !std::equal(out.begin(), out.end(), file.begin())) return file;
    // An added entry takes more than 65536 bytes, so at most six fit into `PictureBytes`. The `-
    // 4` leaves out the file's leading word, which `out` already contains.
    for (u32 i = 0; i < MostImages / 2 && out.size() + 4 + ImageBytes + file.size() - 4 <= bytes; ++i) {
        Blob_Add(out, ImageBytes);
        Blob_Add(out, VramImage{{}, Left, u16(Height * (i % 2)), Width, Height});
        for (u32 pixel = 0; pixel < u32(Width * Height); ++pixel) Blob_Add(out, u16(pixel * 0x9E37 >> 3));
    }
    out.insert(out.end(), file.begin() + 4, file.end());
    return out;
}
}  // namespace

void FullSize_Levels(Blob& archive) {
    ArchiveFiles files(archive);
    for (int level = 0; level < ids::LevelCount; ++level) {
        const int first = ids::Archive::level(level);
        const bool split = ids::Archive::levelFiles(level) == 3;
        if (files.isNew(first)) files.replace(first, filledPictures(files.read(first), PictureBytes));
        if (files.isNew(first + 1)) files.replace(first + 1, filledLevel(files.read(first + 1), !split, split ? HubBytes : RaceBytes));
    }
}

// Makes the unused samples long, and gives the hubs a bank of their own that contains all samples.
void FullSize_Sounds(Blob& archive) {
    constexpr u16 SpareSize = 24576 / 8;
    auto& header = Blob_At<SoundArchiveHeader>(archive, 0);
    const std::size_t samples = sizeof header, banks = sizeof header + header.tableBytes - 2 * (header.sampleBankCount + header.songBankCount);
    const std::size_t usual = Blob_At<u16>(archive, banks) * ArchiveFiles::Sector;
    const u16 count = u16(header.sampleCount);
    // The new bank starts where the archive ends now, so its sector must be noted before the bank
    // is appended. The division drops a remainder, so the archive has to end at a full sector.
    Blob_At<u16>(archive, banks + 2 * ids::SampleBank::Hubs) = u16(archive.size() / ArchiveFiles::Sector);

    Blob bank;
    Blob_Add(bank, count);
    for (u16 i = 0; i < count; ++i) Blob_Add(bank, i);
    Blob_Pad(bank, ArchiveFiles::Sector);
    std::size_t usualBytes = 0;
    for (u16 i = 0; i < SampleCount; ++i) usualBytes += Blob_At<SoundSample>(archive, samples + i * sizeof(SoundSample)).size * 8u;
    // The usual samples are copied in one piece. This needs a first bank that holds them in the
    // order of their numbers, behind a list of one sector.
    const auto first = archive.begin() + std::ptrdiff_t(usual + ArchiveFiles::Sector);
    bank.insert(bank.end(), first, first + std::ptrdiff_t(usualBytes));
    for (u16 i = SampleCount; i < count; ++i) {
        Blob_At<SoundSample>(archive, samples + i * sizeof(SoundSample)).size = SpareSize;
        bank.resize(bank.size() + SpareSize * 8u);
    }
    Blob_Pad(bank, ArchiveFiles::Sector);
    Blob_Add(archive, bank);
}
