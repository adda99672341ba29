// Imports the Japanese model of Fake Dax from small archives that are made here.
#include "core/files.h"
#include "game/engine/formats/model_format.h"
#include "game/engine/loading/fake_dax_build.h"
#include "game/engine/loading/fake_dax_import.h"
#include "game/engine/loading/fake_dax_pack.h"
#include "game/engine/loading/reloc_asset.h"
#include "psx/disc/assets.h"
#include "psx/disc/disc.h"
#include "tests/support/places.h"
#include "tests/tools/disc_reader.h"
#include <algorithm>
#include <fstream>
#include <gtest/gtest.h>
#include <map>
#include <random>

namespace {
using Data = std::vector<u8>;

// Copies the value's bytes as they lie in memory, so T has to be a plain type whose layout is that
// of the file.
template <class T> void append(Data& out, const T& value) {
    const u8* const bytes = reinterpret_cast<const u8*>(&value);
    out.insert(out.end(), bytes, bytes + sizeof value);
}

// Builds a payload in which pointers are offsets from its start, and notes in `m_out.slots` where
// each of them lies. For a pack, `addTable` has to come first, since it sets the payload's size
// and would cut off models that were added before.
class PackWriter {
public:
    // The model has one texture of 16 x 48 texels at `u`, with 4 bits per texel.
    u32 addModel(const char* name, u8 u, u32 padding) {
        // The offsets are worked out before anything is written, so they must agree with the order
        // of the `append` calls below. The three command words take 12 bytes, then comes the table
        // with its single pointer, and the layout follows 4 bytes later.
        const u32 start = u32(m_out.payload.size()), lods = start + sizeof(ModelRecord), commands = lods + sizeof(ModelLod), table = commands + 12,
                  layout = table + 4;
        ModelRecord record{};
        std::strcpy(record.name, name);
        record.lodCount = 1;
        record.lods.raw = lods;
        ModelLod lod{};
        lod.commands.raw = commands;
        lod.textures.raw = table;
        append(m_out.payload, record);
        append(m_out.payload, lod);
        append(m_out.payload, std::array{0u, ModelCommand::make(ModelCommand::NewStrip, 1, 0, 1), ModelCommand::End, layout});
        // Corners are (u, 0) to (u + 15, 47). Page 10 begins at column 10 * 64 = 640 and the
        // palette is in row 300, which is where `vram` puts its two images. Four texels share a
        // 16-bit pixel, so `u` 0 covers columns 640 to 643 and `u` 128 covers 672 to 675.
        append(m_out.payload, TextureLayout{u, 0, 300 << 6, u8(u + 15), 0, 10, u, 47, u8(u + 15), 47});
        m_out.payload.resize(m_out.payload.size() + padding, 0xAA);
        for (const u32 slot : {start + 20, lods + 32, lods + 40, table}) m_out.slots.push_back(slot);
        return start;
    }
    // Three models need 20 bytes: a leading word, three pointers and a last word that stays zero.
    void addTable(std::size_t models) { m_out.payload.resize(4 * models + 8); }
    void list(u32 index, u32 model) {
        m_out.setWord(4 + 4 * index, model);
        m_out.slots.push_back(4 + 4 * index);
    }
    // `list` notes a slot near the start after `addModel` has noted later ones, so the slots must
    // be sorted to go out in ascending order.
    Data finish() {
        std::sort(m_out.slots.begin(), m_out.slots.end());
        return RelocAsset_Write(m_out);
    }

private:
    RelocAsset m_out;
};

Data single(u32 padding) {
    PackWriter out;
    out.addModel("fake", 0, padding);
    return out.finish();
}
// The neighbours sample at `u` 64 and have a fixed padding, so a test can tell them from Fake Dax,
// and just his model changes the size of the pack.
Data pack(u32 padding, u8 u = 0) {
    PackWriter out;
    out.addTable(3);
    u32 index = 0;
    for (const char* name : {"first", "fake", "last"}) {
        const bool isFake = std::string_view(name) == "fake";
        out.list(index++, out.addModel(name, isFake ? u : 64, isFake ? padding : 8));
    }
    return out.finish();
}
Data vram(u16 colour, u32 changed) {  // in the four leftmost columns, the first `changed` pixels get `colour`
    Data file;
    append(file, std::array{VramImageList, u32(sizeof(VramImage) + 2 * 64 * 48)});
    append(file, VramImage{{}, 640, 0, 64, 48});
    // `i / 64 * 4 + i % 64` numbers the pixels of the four columns row by row, from 0 to 47 * 4 +
    // 3 = 191. With `changed` 192 all of them get `colour`, with 191 the last one keeps 8.
    for (u32 i = 0; i < 64 * 48; ++i) append(file, u16(i % 64 < 4 && i / 64 * 4 + i % 64 < changed ? colour : 8));
    append(file, u32(sizeof(VramImage) + 2 * 16));
    append(file, VramImage{{}, 0, 300, 16, 1});
    for (int i = 0; i < 16; ++i) append(file, u16(i));
    // Each image is preceded by its size in bytes, and a size of zero ends the list.
    append(file, 0u);
    return file;
}

using Files = std::map<i32, Data>;
// The Japanese models get less padding than the American ones, so that they fit in their places.
// Entry 258 is one of `FakeDaxEntries`, so the loop must run first or its pack would replace the
// images.
Files filesOf(bool japanese, u32 changedPixels = 192) {
    Files files;
    for (const i32 entry : FakeDaxEntries) files[entry] = pack(japanese ? 12 : 40);
    for (const i32 entry : {256, 322, 346}) files[entry] = single(japanese ? 4 : 16);
    files[216] = pack(japanese ? 12 : 40, 128);  // in the menu's pack, Fake Dax's texture has another place in the video memory
    files[258] = vram(japanese ? 9 : 8, changedPixels);
    return files;
}

// Makes an archive with a directory of (sector, size) pairs after two leading words. 2 + 2 * 363
// words are 2912 bytes, which fit in the 8 sectors kept for them, so contents begin at sector 8.
// An entry that `files` lacks gets 8 zero bytes.
Data archiveOf(const Files& files) {
    static constexpr u32 Count = 363;
    std::vector<u32> directory{0, Count};
    Data data;
    for (i32 i = 0; i < i32(Count); ++i) {
        const auto file = files.find(i);
        const Data& content = file == files.end() ? Data(8) : file->second;
        directory.insert(directory.end(), {8 + u32(data.size() / 2048), u32(content.size())});
        data.insert(data.end(), content.begin(), content.end());
        // Fills up the last sector, because the next entry's sector is computed from `data.size()
        // / 2048`.
        data.resize((data.size() + 2047) / 2048 * 2048);
    }
    Data out(8 * 2048);
    std::memcpy(out.data(), directory.data(), 4 * directory.size());
    out.insert(out.end(), data.begin(), data.end());
    return out;
}

// Appends an ISO 9660 directory record: 33 fixed bytes, the name, and one more byte if the name's
// length is even, so that the record's length is even. A name of 13 letters gives 46 bytes. Of the
// numbers that the format stores in both byte orders, just the little-endian copy is filled in.
void addRecord(Data& folder, std::string_view name, u32 sector, std::size_t size, u8 flags) {
    Data record(33 + name.size() + !(name.size() & 1));
    const u32 bytes = u32(size);
    record[0] = u8(record.size());
    std::memcpy(&record[2], &sector, 4);
    std::memcpy(&record[10], &bytes, 4);
    record[25] = flags;
    record[32] = u8(name.size());
    name.copy(reinterpret_cast<char*>(&record[33]), name.size());
    folder.insert(folder.end(), record.begin(), record.end());
}
// Sectors 0 to 15 stay empty, 16 is the volume descriptor, 17 the root folder, and files follow
// from 18. A first file of 10 bytes takes sector 18, so the second begins at 19. The root folder
// has to fit in one sector, as `resize` cuts off the rest.
void writeDisc(const std::string& path, const std::vector<std::pair<std::string, Data>>& files) {
    Data root, data(16 * 2048), descriptor{1, 'C', 'D', '0', '0', '1', 1}, content;
    u32 sector = 18;
    for (const auto& [name, file] : files) {
        addRecord(root, name, sector, file.size(), 0);
        content.insert(content.end(), file.begin(), file.end());
        content.resize((content.size() + 2047) / 2048 * 2048);
        sector = 18 + u32(content.size() / 2048);
    }
    descriptor.resize(156);
    // The root's own record belongs at byte 156 of the descriptor. Its name is a single zero byte,
    // so the length must be given, or the name would be empty.
    addRecord(descriptor, std::string_view("\0", 1), 17, 2048, 2);
    for (Data* part : {&descriptor, &root}) {
        part->resize(2048);
        data.insert(data.end(), part->begin(), part->end());
    }
    data.insert(data.end(), content.begin(), content.end());
    std::ofstream out(path, std::ios::binary);
    for (std::size_t at = 0; at < data.size(); at += 2048) {
        // A raw sector starts with 12 sync bytes, three address bytes, which stay zero here, and
        // the mode. In mode 2 a subheader of 8 bytes follows, so the contents begin at byte 24.
        u8 raw[2352] = {0, 255, 255, 255, 255, 255, 255, 255, 255, 255, 255, 0, 0, 0, 0, 2};
        std::copy_n(data.begin() + std::ptrdiff_t(at), 2048, raw + 24);
        out.write(reinterpret_cast<const char*>(raw), sizeof raw);
    }
}

// Gives the text of the exception, or an empty text if the build succeeds. An entry missing from a
// map also counts as a fault, because `at` throws.
std::string faultOf(const Files& american, const Files& japanese) {
    try {
        FakeDax_Build([&](i32 entry) { return american.at(entry); }, [&](i32 entry) { return japanese.at(entry); });
        return "";
    } catch (const std::exception& fault) { return fault.what(); }
}
}  // namespace

TEST(FakeDax, NewModelTakesThePlaceOfTheOld) {
    const Files american = filesOf(false), japanese = filesOf(true);
    const auto files = FakeDax_Build([&](i32 entry) { return american.at(entry); }, [&](i32 entry) { return japanese.at(entry); });
    for (std::size_t i = 0; i < files.size(); ++i) {
        EXPECT_LE(files[i].size(), american.at(FakeDaxEntries[i]).size());
        if (FakeDaxEntries[i] == 258) continue;
        const PayloadReader reader{std::span<const u8>(files[i])};
        // A file that was taken over whole may be a lone model, which has no table to follow.
        if (files[i] == japanese.at(FakeDaxEntries[i])) continue;
        const char* const names[] = {"first", "fake", "last"};
        for (u32 model = 0; model < 3; ++model) {
            const u32 at = reader.follow<ModelRecord>(4 + 4 * model), lod = reader.follow<ModelLod>(at + 20);
            EXPECT_EQ(reader.text(at), names[model]);
            // The level of detail points to the table, whose first word points to the layout,
            // hence the two steps. The Japanese menu pack has `u0` 128, yet 0 is expected in the
            // result.
            const auto texture = reader.get<TextureLayout>(reader.follow<TextureLayout>(reader.follow<u32>(lod + 40)));
            EXPECT_EQ(texture.u0, model == 1 ? 0 : 64) << "the menu uses the pictures of the races";
        }
    }
    EXPECT_EQ(files[2], vram(9, 192));
}

TEST(FakeDax, NamesTheFaultOfAWrongDisc) {
    const Files american = filesOf(false);
    // Replaces one file of an otherwise good Japanese set, so the fault named can come from that
    // file alone.
    const auto changed = [&](i32 entry, Data file) {
        Files files = filesOf(true);
        files[entry] = std::move(file);
        return faultOf(american, files);
    };
    EXPECT_EQ(faultOf(american, filesOf(true)), "");
    EXPECT_EQ(faultOf(american, filesOf(true, 191)), "unexpected number of changed Fake Dax VRAM words");
    EXPECT_EQ(changed(322, single(64)), "replacement exceeds the retail buffer");
    EXPECT_EQ(changed(259, pack(64)), "replacement exceeds the retail buffer");
    // `u` 32 covers columns 648 to 651, beside the changed columns 640 to 643.
    EXPECT_EQ(changed(259, pack(12, 32)), "Fake Dax model samples other VRAM");
    EXPECT_EQ(changed(216, single(4)), "main menu has no Fake Dax model");
    EXPECT_EQ(changed(256, pack(4)), "expected standalone Fake Dax");
    EXPECT_EQ(changed(290, Data(7)), "invalid pointer map");
}

// Overwrites one word per round, either with random bits or with an offset inside the file that
// could pass for a pointer. A round may be accepted or refused, but must not crash. The fixed seed
// repeats the same damage in every run.
TEST(FakeDax, DamagedFilesAreHarmless) {
    const Files american = filesOf(false);
    std::mt19937 random(1);
    int refused = 0;
    for (int round = 0; round < 50; ++round) {
        Files japanese = filesOf(true);
        Data& file = japanese[FakeDaxEntries[random() % FakeDaxEntries.size()]];
        // Stays within the first 320 bytes, where the pointers and headers are, and within the
        // file if that is shorter.
        const std::size_t word = random() % std::min<std::size_t>(file.size() / 4, 80);
        const u32 value = random() % 2 ? u32(random()) : u32(random() % file.size());
        std::memcpy(file.data() + 4 * word, &value, 4);
        refused += !faultOf(american, japanese).empty();
    }
    EXPECT_GT(refused, 10);
}

TEST(FakeDax, ImportIsUsedFromTheNextStartOn) {
    const ScratchFolder folder;
    Disc_FindInFolder("");
    std::filesystem::create_directory(folder / "assets");
    Assets_LocateGameFolder(folder.path().string());
    const Data retail = archiveOf(filesOf(false));
    ASSERT_EQ(File_WriteWhole(folder / "assets/BIGFILE.BIG", retail), FileError::None);
    FakeDaxPack_Load();
    EXPECT_EQ(FakeDaxImport_Run(), FakeDaxStatus::NoDisc);
    writeDisc(folder / "assets/japan.bin", {{"SCPS_166.04;1", Data(10)}, {"BIGFILE.BIG;1", archiveOf(filesOf(true))}});
    EXPECT_EQ(FakeDaxImport_Status(), FakeDaxStatus::CanImport);
    EXPECT_EQ(FakeDaxImport_Run(), FakeDaxStatus::Imported);
    // The pack was loaded before the import, so the running program still has no replaced entries.
    EXPECT_EQ(FakeDaxPack_GetEntry(216), nullptr);

    FakeDaxPack_Load();  // the next start of the program does this
    EXPECT_EQ(FakeDaxPack_GetEntry(255), nullptr);
    ASSERT_TRUE(FakeDaxPack_GetEntry(258));
    EXPECT_EQ(*FakeDaxPack_GetEntry(258), vram(9, 192));

    std::ofstream(folder / "assets/FAKEDAX-JP.pack", std::ios::app | std::ios::binary) << 'x';
    FakeDaxPack_Load();
    EXPECT_EQ(FakeDaxPack_GetEntry(258), nullptr) << "a pack with something behind it is damaged";
}
