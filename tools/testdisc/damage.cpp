/*
 * Overwrites a few chosen bytes of a finished archive or disc image, so that a reader meets one
 * particular kind of damage. `Damage_Archive` works with positions inside the archive and
 * `Damage_Image` with sectors of the whole disc; each leaves its data alone for the kinds that
 * belong to the other.
 */
#include "damage.h"
#include "core/ids/archive.h"
#include "core/ids/level.h"
#include "game/engine/formats/level_format.h"

namespace {
constexpr std::size_t RawBytes = 2352, UserAt = 24, UserBytes = 2048;
// Divisible by 4 and positive as a signed number, so as a pointer or size it is wrong by its range
// alone.
constexpr u32 Nonsense = 0x7FFFFFF0;

u32 wordAt(const Blob& blob, std::size_t at) {
    u32 word;
    std::memcpy(&word, blob.data() + at, 4);
    return word;
}
void setWord(Blob& blob, std::size_t at, u32 word) { std::memcpy(blob.data() + at, &word, 4); }

constexpr std::size_t directoryEntry(int index) { return 8 + 8 * std::size_t(index); }
std::size_t levelFile(const Blob& archive, int level) { return wordAt(archive, directoryEntry(ids::Archive::level(level) + 1)) * UserBytes; }
// The word after the length is the first of the level's header. It now leads to whatever follows
// the header.
void loseGround(Blob& archive, int level) { setWord(archive, levelFile(archive, level) + 4, sizeof(LevelHeader)); }
void loseAll(Blob& archive, int level) { setWord(archive, levelFile(archive, level), 0); }  // the first word is the length of the level's data
void breakPointers(Blob& archive, int index) {
    const std::size_t file = std::size_t(wordAt(archive, directoryEntry(index))) * UserBytes, payload = wordAt(archive, file);
    // Behind the payload come one word and then the list of places that hold pointers. The first
    // of these places is overwritten, not the list, so doing it again for a shared file changes
    // nothing more.
    const std::size_t firstLink = wordAt(archive, file + 4 + payload + 4);
    setWord(archive, file + 4 + firstLink, Nonsense);
}
}  // namespace

void Damage_Archive(Blob& archive, Damage damage) {
    for (int level = 0; level < 25; ++level) {
        const int file = ids::Archive::level(level) + 1;
        // Divided by the sector size this is 0xFFFFF, so the position in bytes still fits 31 bits.
        if (damage == Damage::Archive) setWord(archive, directoryEntry(file), Nonsense / u32(UserBytes));
        if (damage == Damage::Level) breakPointers(archive, file);
    }
    if (damage == Damage::Ground) loseGround(archive, 0);
    if (damage == Damage::Menu) loseAll(archive, ids::Level::MainMenu);
}

void Damage_Image(Blob& image, const std::vector<DiscFile>& files, Damage damage) {
    const std::size_t archive = DiscImage_SectorOf(files, "BIGFILE.BIG");
    if (damage == Damage::Cut) image.resize((archive + 20) * RawBytes + 1000);
    if (damage == Damage::Sector) std::fill_n(image.begin() + std::ptrdiff_t((archive + 8) * RawBytes), 12, u8(0x55));
    if (damage == Damage::Folder) {
        std::size_t record = DiscImage_SectorOf(files, "") * RawBytes + UserAt;
        for (int skipped = 0; skipped < 2; ++skipped) record += image[record];  // the first two records are the folder itself and its parent
        // A record has its size at byte 10, low byte first; the copy with the high byte first
        // stays as it was.
        setWord(image, record + 10, Nonsense);
    }
}
