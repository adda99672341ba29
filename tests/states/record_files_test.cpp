/*
 * Fixes the names and exact bytes of the files that hold best times and ghosts. A RecordKey gives
 * the name of both files and is also checked against their contents, so a file put under another
 * key's name is refused. The first tests work on text and bytes in memory, and the last one also
 * writes real files and looks at what happens to a damaged one.
 */
#include "game/engine/ghost_tape.h"
#include "states/record_files.h"
#include "tests/support/work_folder.h"

#include <gtest/gtest.h>

namespace {
const std::string Uuid = "01234567-89ab-cdef-0123-456789abcdef", Lev(64, 'a'), Vrm(64, 'b');
// The three numbers are laps, track and speed class. Custom tracks have track -1 and are told
// apart by their UUID and hashes.
const RecordKey Retail{"", "", "", 3, 3, 1}, Custom{Uuid, Lev, Vrm, 5, -1, 0};
// The first entry is the best lap, the other five are races. The tab in the last name would upset
// the format, so the file has a question mark in its place and the name is read back that way.
const TimesList Times{{{9000, 1, "ANNA"}, {30000, 2, "BO"}, {31000, 3, ""}, {32000, 4, "D"}, {33000, 5, "E"}, {34000, 16, "x\ty"}}};
const std::string File =
    "VEK custom track records 1\ntrack 3\nlaps 3\nclass 200cc\nlap 9000 1 ANNA\nrace1 30000 2 BO\nrace2 31000 3 \nrace3 32000 4 D\nrace4 33000 5 E\n"
    "race5 34000 16 x?y\n";

// Changes the first match only. `from` must occur in the text, or replace() throws.
std::string replaced(std::string text, const std::string& from, const std::string& to) { return text.replace(text.find(from), from.size(), to); }
}  // namespace

TEST(RecordFiles, KeysNameTheirFiles) {
    EXPECT_EQ(RecordKey_Format(Retail), "track03-3l-200cc");
    // Only the first 16 of each hash's 64 characters go into the name.
    EXPECT_EQ(RecordKey_Format(Custom), Uuid + "-aaaaaaaaaaaaaaaa-bbbbbbbbbbbbbbbb-5l");
    // In turn: no laps, too many laps, a track past the last one, a UUID without hashes, hashes
    // without a UUID, a hash of the wrong length, and a UUID that would lead out of the folder.
    for (const RecordKey& bad :
         {RecordKey{"", "", "", 0, 3, 1}, RecordKey{"", "", "", 8, 3, 1}, RecordKey{"", "", "", 3, 18, 1}, RecordKey{Uuid, "", "", 3, 3, 1},
          RecordKey{"", Lev, Vrm, 3, -1, 0}, RecordKey{Uuid, Lev, "b", 3, -1, 0}, RecordKey{Uuid + "/../x", Lev, Vrm, 3, -1, 0}})
        EXPECT_EQ(RecordKey_Format(bad), "");
}

TEST(RecordFiles, BestTimesByteForByte) {
    EXPECT_EQ(BestTimes_FormatFile(Retail, Times), File);
    const auto times = BestTimes_Parse(Retail, File);
    ASSERT_TRUE(times);
    EXPECT_EQ((*times)[0].time, 9000u);
    EXPECT_EQ((*times)[5].name, "x?y");
    // Line ends with a carriage return are accepted when reading, although they are never in the
    // expected output.
    EXPECT_TRUE(BestTimes_Parse(Retail, replaced(File, "laps 3\n", "laps 3\r\n")));
    // Beside lines that are missing, added or of another track, these have a name of 18 letters, a
    // character number that doesn't fit 16 bits (65536), a time that doesn't fit 32 bits, and a
    // negative time.
    const std::string bad[] = {File + "race6 1 1 X\n",
                               File.substr(0, File.size() - 1),
                               replaced(File, "class 200cc\n", ""),
                               replaced(File, "track 3", "track 4"),
                               replaced(File, "ANNA", "ANNAANNAANNAANNAAN"),
                               replaced(File, "9000 1", "9000 65536"),
                               replaced(File, "9000", "99999999999"),
                               replaced(File, "9000", "-1"),
                               ""};
    for (const std::string& text : bad) EXPECT_FALSE(BestTimes_Parse(Retail, text)) << text;
}

TEST(RecordFiles, GhostsByteForByteAndNoneThatWasChanged) {
    const std::vector<u8> tape(1000, 7);
    const std::vector<u8> full = Ghost_Build(Retail, tape), classic = Ghost_Build(Custom, tape);
    // The heads end with the tape's SHA-256 as 64 characters: 188 + 64 = 252 in the newer format
    // and 180 + 64 = 244 in the classic one, which has two words fewer.
    ASSERT_EQ(full.size(), 252u + 1000u);
    ASSERT_EQ(classic.size(), 244u + 1000u);
    const auto text = [](const std::vector<u8>& file, std::size_t at, std::size_t size) {
        return std::string(file.begin() + long(at), file.begin() + long(at + size));
    };
    // Puts a word together from its bytes, lowest first, so the test doesn't depend on the
    // machine's byte order.
    const auto word = [](const std::vector<u8>& file, std::size_t at) { return file[at] | file[at + 1] << 8 | file[at + 2] << 16 | file[at + 3] << 24; };
    EXPECT_EQ(text(full, 0, 8), "VEKCGHO2");
    EXPECT_EQ((std::array{word(full, 172), word(full, 176), word(full, 180), word(full, 184)}), (std::array{3, 4, 1, 1000}));
    EXPECT_EQ(text(full, 188, 64), Sha256_Hex(tape));
    EXPECT_EQ(text(classic, 0, 44), "VEKCGHO1" + Uuid);
    EXPECT_EQ((std::array{word(classic, 172), word(classic, 176)}), (std::array{5, 1000}));
    EXPECT_EQ(text(classic, 180, 64), Sha256_Hex(tape));

    ASSERT_TRUE(Ghost_Check(Retail, full));
    EXPECT_EQ(Ghost_Check(Retail, full)->size(), 1000u);
    RecordKey changed = Custom;
    // The tape and its hash are still right here. The ghost is refused only because it belongs to
    // another version of the track.
    changed.lev = std::string(64, 'c');
    EXPECT_FALSE(Ghost_Check(changed, classic));
    // Tries one bit at 26 places from 0 to 1250: six in the head, of which 200 and 250 lie in the
    // hash, and twenty in the tape.
    for (std::size_t at = 0; at < full.size(); at += 50) {
        std::vector<u8> damaged = full;
        damaged[at] ^= 1;
        EXPECT_FALSE(Ghost_Check(Retail, damaged)) << at;
    }
    std::vector<u8> longer = full;
    longer.push_back(0);
    EXPECT_FALSE(Ghost_Check(Retail, longer));
    // A tape one byte over the limit gives an empty result instead of a file.
    EXPECT_TRUE(Ghost_Build(Retail, std::vector<u8>(GhostTapeSize + 1)).empty());

    const WorkFolder folder;
    EXPECT_TRUE(Ghost_WriteFile("records", Retail, tape) && BestTimes_WriteFile("records", Retail, Times));
    EXPECT_EQ(Ghost_ReadFile("records", Retail), tape);
    EXPECT_EQ(WorkFolder::read("records/track03-3l-200cc.times"), File);

    // a damaged file, which must be kept under another name when new times are written
    WorkFolder::write("records/track03-3l-200cc.times", "VEK custom track rec");
    // Writes twice: the first call moves the damaged file aside, and the second finds a sound one
    // and must not make another copy. All copies are joined in `kept`, so a second one would show.
    EXPECT_TRUE(BestTimes_WriteFile("records", Retail, Times) && BestTimes_WriteFile("records", Retail, Times));
    std::string kept;
    for (const auto& entry : std::filesystem::directory_iterator("records"))
        if (entry.path().string().find(".times.damaged-") != std::string::npos) kept += WorkFolder::read(entry.path());
    EXPECT_EQ(kept, "VEK custom track rec");
}
