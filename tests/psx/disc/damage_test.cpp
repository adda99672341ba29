// Reads discs and files with random damage. `VEK_TEST_DAMAGE_SECONDS` sets the length of the run, `VEK_TEST_DAMAGE_SEED` the random numbers.
#include "game/engine/loading/bigfile.h"
#include "game/engine/loading/game_cd.h"
#include "game/engine/loading/reloc_asset.h"
#include "game/engine/text/lang.h"
#include "psx/disc/assets.h"
#include "psx/disc/disc.h"
#include "psx/disc/iso9660.h"
#include "psx/disc/xnf.h"
#include "tests/support/fresh_game.h"
#include "tests/support/places.h"
#include "tests/support/test_disc.h"
#include "tests/tools/disc_reader.h"
#include <algorithm>
#include <chrono>
#include <cstdio>
#include <fstream>
#include <gtest/gtest.h>
#include <random>

namespace {
int setting(const char* name, int otherwise) {
    const char* const text = std::getenv(name);
    return text ? std::atoi(text) : otherwise;
}

// Source of random numbers and damage. The generator's sequence is fixed by the standard and is
// reduced with a plain remainder, so a seed repeats the same run. `below` needs a limit above 0.
class Damager {
public:
    explicit Damager(u32 seed) : m_random(seed) {}
    u32 below(u32 limit) { return u32(m_random() % limit); }
    // Makes one to four changes, then in one case of four cuts the data to a shorter length,
    // possibly 0. The data never grows, and callers rely on this when they copy it back into room
    // of the original size.
    void damage(FileData& data) {
        if (data.empty()) return;
        for (u32 i = 1 + below(4); i; --i) {
            static constexpr u32 Words[] = {0, 1, 3, 4, 0x7FFFFFFF, 0x80000000, 0xFFFFFFFC, 0xFFFFFFFF};
            // Half of the values are extremes for lengths and signs. The others lie from 0 to 7
            // past the size, so they look like offsets that are just inside or just outside the
            // file.
            const u32 word = below(2) ? Words[below(8)] : below(u32(data.size()) + 8);
            const u32 reach = below(2) ? u32(data.size()) : std::min(u32(data.size()), 96u);  // many changes hit the file's start, where the lengths are
            const std::size_t at = below(reach);
            // The copy stops at the end of the data: with 100 bytes and a position of 98, at most
            // 2 are written.
            std::memcpy(data.data() + at, &word, std::min<std::size_t>(below(2) ? 4 : 1, data.size() - at));
        }
        if (!below(4)) data.resize(below(u32(data.size())));
    }

private:
    std::mt19937 m_random;
};

void tryRelocatable(const FileData& file) {
    if (const auto found = Relocations_Find(file)) {
        ASSERT_LE(found->payload.size() + found->map.size() + 8, file.size());
        // Taken once and used again in later calls. The arena has 64 MB, so a new 8 MB block with
        // its header in each call would run out at the eighth.
        static u8* const room = static_cast<u8*>(Arena_Alloc(8 << 20));
        std::copy(found->payload.begin(), found->payload.end(), room);
        std::vector<u32> offsets(found->map.size() / 4);
        // The map's bytes need not be aligned for u32, so they are copied into a vector first. An
        // empty one is skipped because its data pointer may be null, which memcpy does not allow
        // even for 0 bytes.
        if (!offsets.empty()) std::memcpy(offsets.data(), found->map.data(), found->map.size());
        Asset_RelocatePointers(room, offsets.data(), u32(offsets.size()));
    }
    // A runtime_error is the accepted way to refuse a file; any other exception gets out and fails
    // the test.
    try {
        RelocAsset_Parse(file);
    } catch (const std::runtime_error&) {}
}

// Keeps the whole intact image in memory and damages a copy for each try, so that damage does not
// add up from one try to the next.
class DamagedDisc {
public:
    DamagedDisc() : m_intact(Reader_File(TestDisc_Image())) {}
    void tryOne(Damager& damager, const std::string& path) {
        FileData image = m_intact;
        // Picks one of the sectors 16 to 23, where an ISO 9660 disc starts its volume descriptors,
        // and damages only the first 256 bytes of its user data.
        const std::size_t folders = (16 + damager.below(8)) * DiscReader::RawBytes + DiscReader::UserAt;
        FileData part(image.begin() + std::ptrdiff_t(folders), image.begin() + std::ptrdiff_t(folders + 256));
        damager.damage(part);
        // The part may have been cut short; then only its remaining bytes go back, and the image
        // keeps its length.
        std::copy(part.begin(), part.end(), image.begin() + std::ptrdiff_t(folders));
        std::ofstream(path, std::ios::binary).write(reinterpret_cast<const char*>(image.data()), std::streamsize(image.size()));
        // A refused image ends the try. Only damage that passes the check gets as far as the
        // stream, file and game readers below.
        if (Disc_ValidateImage(path, true) != DiscCheck::Valid) return;
        int missing;
        Xnf_CountMissingStreams(&missing);
        Disc_ReadWholeFile("SOUNDS/KART.HWL", damager.below(2));
        Globals().bigfile = nullptr;
        Cd_Init();
        CdFileRecord file;
        u32* const data = static_cast<u32*>(AllocMem(2048));
        if (GameCd_SearchFile(&file, "\\BIGFILE.BIG;1")) Cd_ReadFileAsync(file, data, damager.below(700), 1);
        MemPack_ClearLow();
    }

private:
    FileData m_intact;
};
}  // namespace

TEST(Damage, OfDiscFilesLeadsNowhere) {
    const FreshGame game;
    const ScratchFolder folder;
    std::filesystem::create_directories(folder / "assets/XA");
    Assets_LocateGameFolder(folder.path().string());
    const DiscReader disc(TestDisc_Image());
    const ArchiveReader archive(disc.file("BIGFILE.BIG").value());
    const FileData streams = disc.file("XA/ENG.XNF").value();
    DamagedDisc damagedDisc;
    Damager damager(u32(setting("VEK_TEST_DAMAGE_SEED", 1)));
    const int seconds = setting("VEK_TEST_DAMAGE_SECONDS", 0);
    const auto start = std::chrono::steady_clock::now();
    int round = 0;
    // Damaged files cause many messages; they are caught here and dropped at the end.
    testing::internal::CaptureStderr();
    // Without a time limit there are 400 rounds, of which 50 also try the stream list and 5 a
    // whole disc image.
    for (; seconds ? std::chrono::steady_clock::now() - start < std::chrono::seconds(seconds) : round < 400; ++round) {
        const std::span<const u8> intact = archive.entry(int(damager.below(archive.count())));
        FileData file(intact.begin(), intact.end());
        damager.damage(file);
        tryRelocatable(file);

        const std::span<const u8> texts = archive.entry(ids::Archive::Language0);
        file.assign(texts.begin(), texts.end());
        damager.damage(file);
        const i32 mark = MemPack_PushBookmark();
        // Room for the intact size is enough, as damage never makes the file longer.
        u8* const language = static_cast<u8*>(AllocMem(i32(texts.size())));
        std::copy(file.begin(), file.end(), language);
        // Walks the last string the loader accepted. The length does not matter, only that the
        // pointer can be read up to a terminator.
        if (Lang_LoadStringTable(language, u32(file.size())) && Game().languageCount) std::strlen(Globals().strings[Game().languageCount - 1]);
        // The game must forget the strings before the bookmark gives their memory back, or it
        // would keep pointers into freed room.
        Game().languageCount = 0;
        Game().languageStrings = nullptr;
        MemPack_RestoreBookmark(mark);

        if (round % 8) continue;
        file = streams;
        damager.damage(file);
        std::ofstream(folder / "assets/XA/ENG.XNF", std::ios::binary).write(reinterpret_cast<const char*>(file.data()), std::streamsize(file.size()));
        int missing;
        Xnf_CountMissingStreams(&missing);
        StreamEntry entry;
        Xnf_LookupEntry("XA/ENG.XNF", damager.below(3), damager.below(400), &entry);
        // 80 is a multiple of 8, so these rounds are not skipped by the `continue` above.
        if (round % 80 == 0) damagedDisc.tryOne(damager, folder / "disc.bin");
    }
    testing::internal::GetCapturedStderr();
    // The last damaged image may still be in use, and it lies in a folder that goes away with this
    // test.
    Disc_FindInFolder("");
    if (seconds) std::printf("%d rounds\n", round);
}
