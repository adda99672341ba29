/*
 * Reads files from the archive of a test disc and places levels in the console's memory with their
 * pointers made valid. `s_disc` selects the disc for all loads; `TestLevelDisc` changes it for a
 * while.
 */
#include "tests/support/test_level.h"

#include "core/ids/archive.h"
#include "tests/support/test_disc.h"
#include "tests/tools/disc_reader.h"

#include <map>
#include <string>

static constexpr const char* Usual = "good";
static const char* s_disc = Usual;

TestLevelDisc::TestLevelDisc(const char* variant) { s_disc = variant; }
// Returns to the usual disc and not to the previous one, so these objects shouldn't be nested.
TestLevelDisc::~TestLevelDisc() { s_disc = Usual; }

std::span<const u8> TestLevel_File(int archiveEntry) {
    // Each disc's archive is read once and kept until the program ends.
    static std::map<std::string, ArchiveReader> archives;
    auto archive = archives.find(s_disc);
    if (archive == archives.end()) archive = archives.emplace(s_disc, DiscReader(TestDisc_Image(s_disc)).file("BIGFILE.BIG").value()).first;
    return archive->second.entry(archiveEntry);
}

LevelHeader* TestLevel_Place(std::span<const u8> file, u8* buffer) {
    std::memcpy(buffer, file.data(), file.size());
    // The file holds a size, the data, the length of the pointer list in bytes, and the list. With
    // a size of 0x100, the length is at 0x104 and the list begins at 0x108.
    const u32 size = Reader_Get<u32>(file, 0), links = Reader_Get<u32>(file, 4 + size);
    for (u32 i = 0; i < links; i += 4) {
        u32 word;
        u8* const place = buffer + 4 + Reader_Get<u32>(file, 8 + size + i);
        std::memcpy(&word, place, 4);
        // The word was an offset from the start of the data; now it is a console address.
        word += PsxSpace_ToConsole(buffer + 4);
        std::memcpy(place, &word, 4);
    }
    return reinterpret_cast<LevelHeader*>(buffer + 4);
}

LevelHeader* TestLevel_Load(int archiveEntry) { return TestLevel_Place(TestLevel_File(archiveEntry), g_console + 0x200000); }

LevelHeader* TestLevel_LoadSplit(int level, u32 offset) {
    const int first = ids::Archive::level(level);
    const std::span<const u8> data = TestLevel_File(first + 1), links = TestLevel_File(first + 2);
    // Cuts off whatever follows the data, since `TestLevel_Place` expects the list directly behind
    // it.
    std::vector<u8> whole(data.begin(), data.begin() + 4 + Reader_Get<u32>(data, 0));
    whole.insert(whole.end(), links.begin(), links.end());
    return TestLevel_Place(whole, g_console + offset);
}
