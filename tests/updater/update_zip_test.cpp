/*
 * Tests how release archives are unpacked in memory, as a gzipped tar, an app bundle or a zip.
 * Good archives must give the updater's own files with the program first, their paths cut to what
 * lies below the release folder. Bad ones are built with one lie each, in a member or in a number
 * of the format, and must be refused with the expected result. Two sweeps over damaged bytes check
 * just that the reader comes back at all.
 */
#include "tests/support/places.h"
#include "tests/updater/release_maker.h"
#include "updater/update_zip.h"

#include <cstdlib>
#include <fstream>
#include <functional>
#include <gtest/gtest.h>
#include <iterator>

static const std::string Top = "zantro-v2.0.0/";

static UpdateResult read(const std::string& archive, ArchiveKind kind, UpdateArchiveEntries& entries) {
    return UpdateZip_ReadArchive(Bytes_Of(archive), kind, "v2.0.0", entries);
}
// Drops the entries, for cases where the result alone counts.
static UpdateResult readTar(const ArchiveMembers& members) {
    UpdateArchiveEntries entries;
    return read(Make_Gzip(Make_Tar(members)), ArchiveKind::TarGz, entries);
}
static std::string textOf(const UpdateArchiveEntry& entry) { return {entry.bytes.begin(), entry.bytes.end()}; }

// An archive without the program is refused, so the cases below include this member to fail for
// their own reason and not for its absence.
static const ArchiveMember Program = {Top + "vek_native_ap", "program", '0', 0755};

TEST(UpdateTar, ReadsWhatTheRealToolWrites) {
    const ScratchFolder folder;
    const std::filesystem::path top = folder.path() / Top;
    const std::string longName = std::string(90, 'n') + ".py";  // together with its folders, this name is too long for the name field of a tar header
    std::filesystem::create_directories(top / "solo-runtime");
    std::ofstream(top / "README.txt") << "not for the updater";
    std::ofstream(top / "solo-runtime/RUNTIME.txt") << "runtime 2";
    std::ofstream(top / "solo-runtime" / longName) << "pass";
    std::ofstream(top / "vek_native_ap") << "program";

    // The long path has 14 + 13 + 93 = 120 characters, and the name field holds 100. The ustar
    // format splits such a path between two header fields, while pax can put it into an extended
    // header, so both ways of joining it are read.
    for (const char* format : {"pax", "ustar"}) {
        const std::string archive = folder / "release.tar.gz";
        const std::string command = "tar -C '" + folder.path().string() + "' --format=" + format + " -czf '" + archive + "' zantro-v2.0.0";
        ASSERT_EQ(std::system(command.c_str()), 0);
        std::ifstream file(archive, std::ios::binary);
        UpdateArchiveEntries entries;
        ASSERT_EQ(read({std::istreambuf_iterator<char>(file), {}}, ArchiveKind::TarGz, entries), UpdateResult::Ok) << format;
        // Four files were packed, but README.txt is left out, and folders give no entry.
        ASSERT_EQ(entries.size(), 3u);
        EXPECT_EQ(entries[0].path, "vek_native_ap");
        EXPECT_EQ(textOf(entries[0]), "program");
        EXPECT_TRUE(entries[0].isExecutable);
        EXPECT_EQ(entries[0].digest, Sha256_Hex(Bytes_Of("program")));
        // Only the program has a fixed place. The other two come in the order in which tar walked
        // the folder.
        EXPECT_TRUE(entries[1].path == "solo-runtime/" + longName || entries[2].path == "solo-runtime/" + longName);
    }
}

TEST(UpdateTar, RefusesMembersThatLie) {
    // A folder member and a runtime with its marker are fine by themselves, so the cases below are
    // refused for what they change.
    EXPECT_EQ(readTar({Program, {Top + "notes/", "", '5'}, {Top + "solo-runtime/RUNTIME.txt", "r"}}), UpdateResult::Ok);
    // The length of a pax record counts its own digits, the space and the line end: "11 path=ab"
    // is 2 + 1 + 7 + 1 = 11. The record with the size is also correct in length, so its key is
    // what gets it refused. The double name differs only in case, and both names would be one file
    // on a file system that ignores case.
    const struct {
        const char* what;
        ArchiveMembers members;
    } cases[] = {
        {"a way up", {Program, {Top + "../vek.cfg", "x"}}},
        {"another folder", {Program, {"zantro-v2.0.1/vek.apworld", "x"}}},
        {"a name that only begins like the folder", {Program, {"zantro-v2.0.0x", "x"}}},
        {"an absolute name", {Program, {"/etc/passwd", "x"}}},
        {"a symbolic link", {Program, {Top + "vek.apworld", "", '2'}}},
        {"a hard link", {Program, {Top + "vek.apworld", "", '1'}}},
        {"a global header", {{"pax", "11 path=ab\n", 'g'}, Program}},
        {"an unknown key", {{"pax", "12 size=123\n", 'x'}, Program}},
        {"a wrong record length", {{"pax", "99 path=ab\n", 'x'}, Program}},
        {"two extended headers", {{"pax", "11 path=ab\n", 'x'}, {"pax", "11 path=ab\n", 'x'}, Program}},
        {"an extended header for nobody", {Program, {"pax", "11 path=ab\n", 'x'}}},
        {"a double name", {Program, {Top + "VEK_native_ap", "other"}}},
        {"a folder with content", {Program, {Top + "notes/", "x", '5'}}},
        {"no program", {{Top + "vek.apworld", "x"}}},
        {"an empty program", {{Top + "vek_native_ap", ""}}},
        {"a runtime without its marker", {Program, {Top + "solo-runtime/a.py", "x"}}},
        {"nothing", {}},
    };
    for (const auto& c : cases) EXPECT_EQ(readTar(c.members), UpdateResult::ArchiveRefused) << c.what;
}

TEST(UpdateTar, RefusesADamagedStream) {
    const std::string tar = Make_Tar({Program}), packed = Make_Gzip(tar);
    // The first byte belongs to the name of the member, so changing it breaks the header's
    // checksum. Offset 124 is the size field, whose eleven octal sevens mean 8 GiB less one byte.
    std::string badSum = tar, lateByte = tar, hugeSize = tar;
    badSum[0] = 'Z';
    lateByte.back() = 1;
    hugeSize.replace(124, 11, "77777777777");
    UpdateArchiveEntries entries;
    // The tar has a header of 512 bytes and one block for the content. Cutting it at 1024 removes
    // just the zero blocks that close it, and cutting it at 700 ends inside the content's block.
    for (const std::string& archive : {packed + "more", packed + packed, packed.substr(0, packed.size() / 2), std::string(), Make_Gzip(badSum),
                                       Make_Gzip(lateByte), Make_Gzip(hugeSize), Make_Gzip(tar.substr(0, 1024)), Make_Gzip(tar.substr(0, 700))}) {
        EXPECT_EQ(read(archive, ArchiveKind::TarGz, entries), UpdateResult::ArchiveRefused);
        EXPECT_TRUE(entries.empty());
    }
    for (std::size_t i = 0; i < packed.size(); ++i) {  // no changed byte may cause a crash
        std::string damaged = packed;
        // The exclusive or changes the byte whatever its value. The result isn't compared, because
        // some bytes, such as the time in the gzip header, don't affect the content.
        damaged[i] ^= 0x55;
        read(damaged, ArchiveKind::TarGz, entries);
    }
}

TEST(UpdateTar, FindsTheGameInABundle) {
    UpdateArchiveEntries entries;
    // In a bundle only the files below this folder count, and their paths are cut to what follows
    // it. Info.plist therefore gives no entry.
    const std::string game = Top + "Zantro.app/Contents/Resources/game/";
    const std::string archive =
        Make_Gzip(Make_Tar({{Top + "Zantro.app/Contents/Info.plist", "x"}, {game + "vek.apworld", "w"}, {game + "vek_native_ap", "p"}}));
    ASSERT_EQ(read(archive, ArchiveKind::Bundle, entries), UpdateResult::Ok);
    ASSERT_EQ(entries.size(), 2u);
    EXPECT_EQ(entries[0].path, "vek_native_ap");  // the program comes first, whatever its position in the archive
    EXPECT_EQ(entries[1].path, "vek.apworld");
}

TEST(UpdateArchive, StopsABombAtTheLimit) {
    std::vector<u8> data;
    std::size_t consumed;
    const std::string bomb = Make_Gzip(std::string(8 << 20, '\0'));
    EXPECT_FALSE(UpdateZip_Inflate(Bytes_Of(bomb), InflateFormat::Gzip, 1 << 20, data, consumed));
    // Unpacking must stop while it writes: 8 MiB of zeros may not grow the output beyond the limit
    // of 1 MiB before they are refused.
    EXPECT_LE(data.size(), 1u << 20);
}

static const std::vector<ZipMember> GoodZip = {
    {Top, "", false, 040755},
    {Top + "README.txt", "not for the updater"},
    {Top + "vek.apworld", std::string(5000, 'w'), true},
    {Top + "vek_native_ap.exe", "program", true},
};

TEST(UpdateZip, ReadsItsMembers) {
    // The end record is found by searching from the end of the file, since a comment of any length
    // up to 65535 bytes may follow its fixed part.
    for (const std::string& comment : {std::string(), std::string(100, 'c')}) {
        UpdateArchiveEntries entries;
        ASSERT_EQ(read(Make_Zip(GoodZip, comment), ArchiveKind::Zip, entries), UpdateResult::Ok);
        ASSERT_EQ(entries.size(), 2u);
        EXPECT_EQ(entries[0].path, "vek_native_ap.exe");
        EXPECT_EQ(textOf(entries[0]), "program");
        EXPECT_EQ(textOf(entries[1]), std::string(5000, 'w'));
    }
}

TEST(UpdateZip, RefusesMembersThatLie) {
    const ZipMember program = {Top + "vek_native_ap.exe", "program"};
    // The type bits in 0120777 mark a symbolic link. It is refused even under README.txt, a name
    // that is otherwise just passed over.
    const struct {
        const char* what;
        ZipMember member;
    } cases[] = {
        {"a way up", {Top + "../vek.cfg", "x"}},
        {"another folder", {"elsewhere/vek.apworld", "x"}},
        {"a drive", {"c:/vek.apworld", "x"}},
        {"a backslash", {Top + "..\\vek.cfg", "x"}},
        {"a double name", {Top + "VEK_native_ap.exe", "x"}},
        {"a symbolic link", {Top + "README.txt", "x", false, 0120777}},
        {"a folder with content", {Top + "notes/", "x"}},
    };
    UpdateArchiveEntries entries;
    for (const auto& c : cases) EXPECT_EQ(read(Make_Zip({program, c.member}), ArchiveKind::Zip, entries), UpdateResult::ArchiveRefused) << c.what;
}

TEST(UpdateZip, RefusesNumbersThatLie) {
    const std::string zip = Make_Zip({{Top + "vek_native_ap.exe", std::string(300, 'p'), true}});
    // record is the member's entry in the central directory and end is the record that closes the
    // archive. The offsets below count from these two, except for the changed name, which follows
    // the 30 fixed bytes of the local header at the start of the file.
    const std::size_t record = zip.find("PK\1\2"), end = zip.find("PK\5\6");
    // The numbers are little-endian and written in octal. The true size is 300 bytes: \7\0\0\0
    // claims 7, \0\7\0\0 claims 7 * 256 = 1792, \0\0\0\5 claims 80 MiB and \0\0\0\21 claims 272
    // MiB. Strings with zero bytes need their explicit length, or they would end at the first one.
    const struct {
        const char* what;
        std::size_t at;
        std::string bytes;
        UpdateResult result = UpdateResult::ArchiveRefused;
    } cases[] = {
        {"encrypted", record + 8, std::string("\1", 1)},
        {"another method", record + 10, std::string("\14", 1)},
        {"another checksum", record + 16, "xxxx"},
        {"more packed bytes than there are", record + 20, std::string("\0\0\1\0", 4)},
        {"fewer packed bytes than used", record + 20, std::string("\3\0\0\0", 4)},
        {"less than it unpacks to", record + 24, std::string("\7\0\0\0", 4)},
        {"more than it unpacks to", record + 24, std::string("\0\7\0\0", 4)},
        {"sizes of 64 bits", record + 24, "\377\377\377\377"},
        {"too large a file", record + 24, std::string("\0\0\0\5", 4), UpdateResult::TooLarge},
        {"too much in all", record + 24, std::string("\0\0\0\21", 4), UpdateResult::TooLarge},
        {"a header elsewhere", record + 42, std::string("\7\0\0\0", 4)},
        {"a header behind the end", record + 42, std::string("\0\0\0\177", 4)},
        {"another name in the header", 30 + Top.size(), "w"},
        {"another disk", end + 4, std::string("\1", 1)},
        {"more members", end + 10, std::string("\2", 1)},
        {"a directory elsewhere", end + 16, std::string("\1", 1)},
        {"a comment that is not there", end + 20, std::string("\1", 1)},
    };
    UpdateArchiveEntries entries;
    for (const auto& c : cases) {
        std::string damaged = zip;
        damaged.replace(c.at, c.bytes.size(), c.bytes);
        EXPECT_EQ(read(damaged, ArchiveKind::Zip, entries), c.result) << c.what;
    }
    // Every byte is overwritten once, and every shorter beginning of the archive is read once.
    for (std::size_t i = 0; i < zip.size(); ++i) {
        std::string damaged = zip;
        damaged[i] = '\377';
        read(damaged, ArchiveKind::Zip, entries);
        read(zip.substr(0, i), ArchiveKind::Zip, entries);
    }
}
