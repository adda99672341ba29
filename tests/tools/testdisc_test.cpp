// Checks the files, pictures, models, texts and sounds of the test disc.
#include "core/ids/archive.h"
#include "core/ids/icon.h"
#include "core/ids/kart.h"
#include "core/ids/model.h"
#include "core/ids/sound.h"
#include "core/ids/text.h"
#include "game/engine/formats/model_format.h"
#include "game/engine/sound/sound_format.h"
#include "tests/support/places.h"
#include "tests/support/test_disc.h"
#include "tests/tools/disc_reader.h"
#include <algorithm>
#include <array>
#include <gtest/gtest.h>
#include <map>
#include <utility>

namespace {
// The image is read at the first call and kept, so the tests in this program share one copy.
const DiscReader& disc() {
    static const DiscReader reader(TestDisc_Image());
    return reader;
}
const ArchiveReader& archive() {
    static const ArchiveReader reader(disc().file("BIGFILE.BIG").value());
    return reader;
}

// Rebuilds the console's video memory from a list of images, so that a test can look at the texels
// an icon would show.
class VideoMemory {
public:
    explicit VideoMemory(std::span<const u8> file) {
        if (Reader_Get<u32>(file, 0) != VramImageList) throw std::runtime_error("not a list of images");
        std::size_t at = 4;
        // Each image comes after its size in bytes, and a size of 0 ends the list. That final word
        // must also be the last one of the file, which the next check proves.
        for (u32 size; (size = Reader_Get<u32>(file, at)); at += 4 + size) load(file.subspan(at + 4, size));
        if (at + 4 != file.size() || !m_images || m_images > 63) throw std::runtime_error("the list of images does not end with its file");
    }
    // Reads a rectangle of 4-bit texels; the right and bottom edges are not part of it. A word
    // holds four texels and a page is 64 words wide. On page 3, the texel u = 6, v = 10 is in word
    // 10 * 1024 + 192 + 1, shifted right by 8. Rows are counted from the top of the memory.
    std::vector<u8> texels(const TextureLayout& t) const {
        std::vector<u8> out;
        for (int v = t.v0; v < t.v2; ++v)
            for (int u = t.u0; u < t.u1; ++u) out.push_back(m_pixels[std::size_t(v * Width + (t.page & 15) * 64 + u / 4)] >> 4 * (u % 4) & 15);
        return out;
    }

private:
    void load(std::span<const u8> image) {
        const VramImage head = Reader_Get<VramImage>(image, 0);
        // The size must match exactly, with two bytes for each pixel, so neither missing nor extra
        // bytes pass.
        const bool fits = head.x + head.width <= Width && head.y + head.height <= Height && image.size() == sizeof head + 2u * head.width * head.height;
        if (!fits || image.size() % 4) throw std::runtime_error("an image has a wrong size");
        // The rows are packed closely in the file, but in memory each one starts 1,024 words after
        // the one before.
        for (int y = 0; y < head.height; ++y)
            for (int x = 0; x < head.width; ++x)
                m_pixels[std::size_t((head.y + y) * Width + head.x + x)] = Reader_Get<u16>(image, sizeof head + 2 * std::size_t(y * head.width + x));
        ++m_images;
    }
    static constexpr int Width = 1024, Height = 512;
    // Starts as zeros, so a place that no image covers reads as texel 0.
    std::vector<u16> m_pixels = std::vector<u16>(Width * Height);
    int m_images = 0;
};

// The same entries by number and by name, and the groups in the order of the file.
struct IconTable {
    std::map<int, IconEntry> byId;
    std::map<std::string, IconEntry> byName;
    std::vector<std::vector<IconEntry>> groups;
};
IconTable iconsAt(const PayloadReader& file, std::size_t slot) {
    const u32 at = file.follow<IconHeader>(slot);
    const IconHeader header = file.get<IconHeader>(at);
    const u32 entries = file.follow<IconEntry>(at + offsetof(IconHeader, entries), header.count);
    IconTable out;
    for (u32 i = 0; i < header.count; ++i) {
        const IconEntry entry = file.get<IconEntry>(entries + i * sizeof(IconEntry));
        // The ASSERT macros work only in functions that return nothing, so this one, which returns
        // a table, uses EXPECT.
        EXPECT_LT(entry.layout.page, TexturePageLimit);
        // If a number or a name occurs twice, the first entry is kept.
        out.byId.try_emplace(entry.id, entry);
        out.byName.try_emplace(entry.name, entry);
    }
    // The groups are an array of pointers to records, and each record has an array of pointers to
    // its icons. Every step goes through follow, so each of these pointers must be in the file's
    // list.
    const u32 groups = file.follow<u32>(at + offsetof(IconHeader, groups), header.groupCount);
    for (u32 g = 0; g < header.groupCount; ++g) {
        const u32 record = file.follow<IconGroup>(groups + 4 * g);
        const IconGroup group = file.get<IconGroup>(record);
        // Later code picks a group by its position, so the number inside it must agree.
        EXPECT_EQ(group.id, int(g));
        const u32 icons = file.follow<u32>(record + offsetof(IconGroup, icons), std::size_t(group.count));
        out.groups.emplace_back();
        for (u32 i = 0; i < u32(group.count); ++i) out.groups.back().push_back(file.get<IconEntry>(file.follow<IconEntry>(icons + 4 * i)));
    }
    return out;
}

// Plays a model's drawing commands and counts the points that a frame must supply. The count
// leaves through a reference, because the ASSERT macros need a function that returns nothing.
void checkCommands(const PayloadReader& file, const ModelLod& lod, u32 at, u32& vertices) {
    std::array<bool, 256> stack{};
    vertices = 0;
    const u32 colours = file.follow<u32>(at + offsetof(ModelLod, colours));
    // The first word is skipped, so the list needs at least two. Since inStrip starts at 3, the
    // first strip does not fail the check for the one before it.
    u32 command = file.follow<u32>(at + offsetof(ModelLod, commands), 2) + 4, inStrip = 3;
    for (u32 word; (word = file.get<u32>(command)) != ModelCommand::End; command += 4) {
        ASSERT_GT(word, ModelCommand::LastColour) << lod.name;
        // Bits 16 to 23 name the slot and bits 9 to 15 the colour: 0x00050600 means slot 5 and
        // colour 3.
        const u32 slot = word >> 16 & 255;
        // A command can use a point again from its slot, which must have been filled earlier.
        // Otherwise it takes the next point from the frame and keeps it in the slot.
        if (word & ModelCommand::OldVertex)
            ASSERT_TRUE(stack[slot]) << lod.name << " names a point that was not given";
        else
            ++vertices, stack[slot] = true;
        EXPECT_LE(slot, 87u);
        // The value is not used: the read throws if the colour lies outside the payload.
        file.get<u32>(colours + 4 * (word >> 9 & 127));
        // Sets the count back to 0 and tests the finished strip, which needs three points to form
        // a triangle. The command that opens a strip already brings its first point.
        if (word & ModelCommand::NewStrip) { ASSERT_GE(std::exchange(inStrip, 0u), 3u) << lod.name << " has a strip without a triangle"; }
        ++inStrip;
    }
    // No new strip comes after the last one, so it is tested here.
    EXPECT_GE(inStrip, 3u);
}
// Checks each level of detail of a model and returns the model's name, which stands at the start
// of its record.
std::string checkModel(const PayloadReader& file, u32 record) {
    const ModelRecord model = file.get<ModelRecord>(record);
    EXPECT_GT(model.lodCount, 0);
    const u32 lods = file.follow<ModelLod>(record + offsetof(ModelRecord, lods), std::size_t(model.lodCount));
    for (u32 i = 0; i < u32(model.lodCount); ++i) {
        const u32 at = lods + i * sizeof(ModelLod);
        const ModelLod lod = file.get<ModelLod>(at);
        u32 vertices;
        // Sets vertices to 0 before anything can fail, so the value is defined even if the checks
        // stop early.
        checkCommands(file, lod, at, vertices);
        // A frame is its header and three bytes for each point, so 100 points need 300 bytes
        // behind the header.
        const u32 frameBytes = sizeof(ModelFrame) + 3 * vertices;
        // A model without animations has one frame, whose points must start directly behind its
        // header.
        if (!lod.animationCount) {
            const u32 frame = file.follow<ModelFrame>(at + offsetof(ModelLod, frame));
            EXPECT_EQ(file.get<ModelFrame>(frame).verticesAt, sizeof(ModelFrame));
            // Reading the last byte is enough to prove that the whole frame lies inside the
            // payload.
            file.get<u8>(frame + frameBytes - 1);
        }
        for (u32 a = 0; a < lod.animationCount; ++a) {
            // The inner call leads to a table of pointers, one for each animation, and the outer
            // call follows the pointer of animation a.
            const u32 animation = file.follow<ModelAnimation>(file.follow<u32>(at + offsetof(ModelLod, animations), lod.animationCount) + 4 * a);
            const ModelAnimation head = file.get<ModelAnimation>(animation);
            EXPECT_GT(head.frameCount, 1) << "the game divides by one less";
            // A frame may be larger than its points need, but not smaller.
            EXPECT_GE(head.frameSize, frameBytes);
            // The frames follow the header one after the other, so the last byte of the last frame
            // proves that all of them fit.
            file.get<u8>(animation + sizeof head + u32(head.frameCount) * head.frameSize - 1);
        }
    }
    return file.text(record);
}
}  // namespace

TEST(TestDisc, HoldsTheFilesThatTheGameAsksFor) {
    EXPECT_EQ(std::filesystem::file_size(TestDisc_Image()) % DiscReader::RawBytes, 0u);
    // Reading a sector tests its sync bytes and mode, so this covers the whole image and not just
    // the sectors that files use.
    for (u32 i = 0; i < disc().sectors(); ++i) ASSERT_NO_THROW(disc().sector(i));
    EXPECT_EQ(disc().bootId(), "SCUS90817");
    EXPECT_FALSE(disc().file("NOT/HERE.BIN"));

    const FileData manifest = disc().file("XA/ENG.XNF").value();
    const StreamManifest head = Reader_Get<StreamManifest>(manifest, 0);
    EXPECT_EQ(std::string_view(head.magic, 4), "XINF");
    EXPECT_EQ(head.version, 102u);
    // Two tables of 4-byte records follow the header, first the positions and then the entries,
    // with nothing behind them.
    EXPECT_EQ(manifest.size(), sizeof head + 4 * (head.positionCount + head.entryCount));
    constexpr const char* Folders[] = {"XA/MUSIC/S", "XA/ENG/EXTRA/S", "XA/ENG/GAME/S"};
    for (u32 group = 0; group < head.groupCount; ++group)
        for (u32 i = 0; i < head.groupEntryCount[group]; ++i) {
            // The positions must be skipped to reach the entries. With 100 positions and a group
            // that starts at entry 20, entry 3 of the group is record 123 behind the header.
            const StreamEntry entry = Reader_Get<StreamEntry>(manifest, sizeof head + 4 * (head.positionCount + head.firstEntry[group] + i));
            ASSERT_LT(entry.file, head.fileCount[group]);
            ASSERT_GT(entry.length, 0);
        }
    for (const char* folder : Folders) EXPECT_TRUE(disc().file(folder + std::string("00.XA"))) << folder;
}

TEST(TestDisc, ComesOutTheSameEveryTime) {
    const ScratchFolder folder;
    const std::string again = folder / "again.bin";
    // Runs the disc builder again as a program of its own. The quotes keep paths with spaces in
    // one piece, and a result other than 0 stops the test before the comparison.
    ASSERT_EQ(std::system(("'" + Places_Program("testdisc").string() + "' --measured '" + again + "'").c_str()), 0);
    // Comparing inside EXPECT_TRUE keeps a failure from printing the bytes of two whole images.
    EXPECT_TRUE(Reader_File(again) == Reader_File(TestDisc_Image()));
}

TEST(TestDisc, HasVariantsThatTheGameMustRefuse) {
    EXPECT_EQ(DiscReader(TestDisc_Image("pal")).bootId(), "SCES07731");
    EXPECT_EQ(DiscReader(TestDisc_Image("japan")).bootId(), "SCPS16604");
    // This variant has just the 2,048 data bytes of each sector, so it is read as a plain file and
    // not with DiscReader.
    const FileData cooked = Reader_File(TestDisc_Image("cooked"));
    EXPECT_EQ(cooked.size(), disc().sectors() * DiscReader::UserBytes);
    // The volume descriptor in sector 16 starts with a type byte, and the standard's mark CD001
    // comes after it.
    EXPECT_EQ(Reader_Text(cooked, 16 * DiscReader::UserBytes + 1, 5), "CD001");

    // The type of the exception tells the cases apart: out_of_range means a sector number behind
    // the end of the image, runtime_error a sector with a bad header or a bad folder record.
    // Neither type is derived from the other.
    EXPECT_THROW(DiscReader(TestDisc_Image("cut")).file("BIGFILE.BIG"), std::out_of_range);
    EXPECT_THROW(DiscReader(TestDisc_Image("sector")).file("BIGFILE.BIG"), std::runtime_error);
    EXPECT_THROW(DiscReader(TestDisc_Image("folder")).file("BIGFILE.BIG"), std::out_of_range);
    const ArchiveReader lost(DiscReader(TestDisc_Image("archive")).file("BIGFILE.BIG").value());
    // Just this entry is expected to be out of reach: the archive's directory still opens and the
    // shared images can be read.
    EXPECT_THROW(lost.entry(1), std::out_of_range);
    EXPECT_NO_THROW(lost.entry(ids::Archive::SharedVram));
    // Here the entry itself lies inside the archive, and it is the payload in it that must be
    // refused.
    const ArchiveReader wild(DiscReader(TestDisc_Image("level")).file("BIGFILE.BIG").value());
    EXPECT_THROW(PayloadReader(wild.entry(1)), std::runtime_error);
}

TEST(TestDisc, AnswersEveryArchiveNumber) {
    ASSERT_GE(archive().count(), u32(ids::Archive::Count));
    // A header of 8 bytes and 2,047 entries of 8 bytes fill exactly 16,384 bytes.
    ASSERT_LE(archive().count(), 2047u) << "the directory is read as 16 KiB";
    // The reader throws for an entry of 4 bytes or less, so no number may have an empty entry.
    for (u32 i = 0; i < archive().count(); ++i) ASSERT_NO_THROW(archive().entry(int(i)));
    for (int picture : {ids::Archive::SharedVram, ids::Archive::BootPicture0, ids::Archive::BootPicture1})
        EXPECT_NO_THROW(VideoMemory(archive().entry(picture)));
}

TEST(TestDisc, GivesEveryTrackARoadAndALookOfItsOwn) {
    constexpr int Tracks = 18;
    const ArchiveReader played(DiscReader(TestDisc_Image("played")).file("BIGFILE.BIG").value());
    // The sets compare whole contents. Two equal tracks would become one element, and the sizes
    // below would be less than 18.
    std::set<std::vector<u8>> roads, looks;
    // The bytes are copied into vectors because a span has no ordering, which a set needs.
    const auto copyOf = [&](int entry) { return std::vector<u8>(played.entry(entry).begin(), played.entry(entry).end()); };
    for (int level = 0; level < Tracks; ++level) {
        looks.insert(copyOf(ids::Archive::level(level)));
        roads.insert(copyOf(ids::Archive::level(level) + 1));
    }
    EXPECT_EQ(roads.size(), std::size_t(Tracks));
    EXPECT_EQ(looks.size(), std::size_t(Tracks));
}

TEST(TestDisc, DrawsEveryIconThatHasAName) {
    using namespace ids;
    const VideoMemory memory(archive().entry(Archive::SharedVram));
    const PayloadReader pack(archive().entry(Archive::PackOnePlayer0));
    // The first slot of a pack points to its icons; the slots from 4 on point to models.
    const IconTable icons = iconsAt(pack, 0);
    for (int id = 0; id < IconCount; ++id) ASSERT_TRUE(icons.byId.contains(id)) << id;
    // Icon 0 serves as the picture of an icon that was not drawn.
    const std::vector<u8> empty = memory.texels(icons.byId.at(0).layout);
    // The icons that must have a picture of their own. The set drops repeated numbers, as when two
    // things share an icon.
    std::set<int> drawn{Icon::TrackMap0, Icon::TrackMap1, Icon::MapMarker, Icon::ItemVillainMask};
    for (int kind = 0; kind < WeaponKindsBattle; ++kind) drawn.insert({itemIcon(kind, false), itemIcon(kind, true)});
    for (const CharacterInfo& character : CharacterTable) drawn.insert(character.portrait);
    const auto isDrawn = [&](const IconEntry& icon) {
        // An icon counts as drawn if it differs from icon 0 and has at least one texel that is not
        // 0.
        const std::vector<u8> texels = memory.texels(icon.layout);
        return texels != empty && std::any_of(texels.begin(), texels.end(), [](u8 t) { return t != 0; });
    };
    for (int id : drawn) EXPECT_TRUE(isDrawn(icons.byId.at(id))) << id;
    for (const char* name :
         {"trackmap0", "trackmap1", "circle", "clod", "dustpuff", "smokering", "sparkle", "lightredoff", "lightredon", "lightgreenoff", "lightgreenon"})
        EXPECT_TRUE(isDrawn(icons.byName.at(name))) << name;

    // This is an ASSERT because the next line picks a group by its index.
    ASSERT_EQ(icons.groups.size(), 17u);
    EXPECT_EQ(icons.groups[IconGroup::Tires].size(), 17u);
    for (const std::vector<IconEntry>& group : icons.groups) EXPECT_FALSE(group.empty());
}

TEST(TestDisc, PacksHoldEveryKartAndObject) {
    using namespace ids;
    const auto isElsewhere = [](int id) {  // the racers on foot have files of their own
        const bool isOnFoot = (id >= Model::Podium0 && id < Model::Podium0 + CharacterCount) || (id >= Model::Intro0 && id < Model::Intro0 + CharacterCount);
        return isOnFoot || (id >= Model::Lirra0 && id <= Model::Lirra3) || id == Model::PodiumStand || id == Model::PlayerKart || id == Model::RobotKart ||
               id == Model::GhostKart;
    };
    // Several archive numbers can lead to the same entry. The set is shared by the three calls
    // below, so each entry is examined once.
    std::set<const u8*> seen;
    const auto check = [&](int first, int count) {
        for (int entry = first; entry < first + count; ++entry) {
            if (!seen.insert(archive().entry(entry).data()).second) continue;
            // An adventure pack holds the kart of one character and may be larger than the others:
            // 768 KiB instead of 308 KiB.
            const bool scenes = entry >= Archive::PackAdventure0 && entry < Archive::PackAdventure0 + CharacterCount;
            ASSERT_LE(archive().entry(entry).size(), scenes ? 786'432u : 315'392u);
            const PayloadReader pack(archive().entry(entry));
            std::set<std::string> names;
            std::set<int> modelIds;
            // Slot 0 belongs to the icons, and a zero word ends the list of models.
            for (u32 slot = 4; pack.get<u32>(slot); slot += 4) {
                const u32 record = pack.follow<ModelRecord>(slot);
                names.insert(checkModel(pack, record));
                modelIds.insert(pack.get<ModelRecord>(record).id);
            }
            const bool duels = entry >= Archive::PackDuel0 && entry < Archive::PackDuel0 + num(CharacterId::Tickard);
            for (int i = 0; i < CharacterCount; ++i) {
                const bool isGhost = i == num(CharacterId::Tickard) || i == num(CharacterId::Zyrox), isOwn = entry == Archive::PackAdventure0 + i;
                // An adventure pack must have its own character's kart and no other. A duel pack
                // lacks the karts of Tickard and Zyrox, and the remaining packs have them all.
                EXPECT_EQ(names.contains(std::string(CharacterTable[std::size_t(i)].model)), scenes ? isOwn : !(duels && isGhost)) << entry << ' ' << i;
            }
            // Works in both directions: a model that is missing fails, and so does one that
            // belongs in a file of its own.
            for (int id = 1; id < ModelRowCount; ++id) EXPECT_EQ(modelIds.contains(id), !isElsewhere(id)) << id;
        }
    };
    check(Archive::SharedVram + 1, Archive::MediumModel0 - Archive::SharedVram - 1);
    check(Archive::PackTwoPlayers0, Archive::LowModel0 - Archive::PackTwoPlayers0);
    check(Archive::PackFourPlayers0, CharacterCount);
    for (int first : {Archive::SingleModel0, Archive::MediumModel0, Archive::LowModel0})
        for (int i = 0; i < CharacterCount; ++i) {
            ASSERT_LE(archive().entry(first + i).size(), 49'152u);
            // These files hold one model whose record is at offset 0, with no list of pointers
            // before it.
            EXPECT_EQ(checkModel(PayloadReader(archive().entry(first + i)), 0), CharacterTable[std::size_t(i)].model);
        }
}

TEST(TestDisc, NamesCharacters) {
    const std::span<const u8> file = archive().entry(ids::Archive::Language0);
    // The table holds one offset for each text, counted from the start of the file.
    const u32 count = Reader_Get<u32>(file, 0), table = Reader_Get<u32>(file, 4);
    ASSERT_GE(count, u32(ids::TextCountMin));
    const auto text = [&](int id) { return Reader_Text(file, Reader_Get<u32>(file, table + 4 * std::size_t(id))); };
    for (u32 i = 0; i < count; ++i) ASSERT_FALSE(text(int(i)).empty()) << i;
    EXPECT_EQ(text(ids::characterName(ids::CharacterId::FakeDax)), "Fake Dax");
}

namespace {
// Each track of a song must contain a pause.
void checkTrack(std::span<const u8> song, std::size_t at) {
    // The number of argument bytes for each operation, by its code. Operation 5, for example, has
    // two, and the walk needs this to find the next event.
    constexpr u8 Arguments[] = {0, 1, 1, 0, 1, 2, 1, 1, 1, 1, 1}, End = 3;
    u32 waited = 0;
    // The first two bytes of a track are not events and are skipped. The loop ends at the End
    // operation; a track without one runs on until a check fails or a read behind the bank throws.
    for (at += 2;;) {
        u32 delta = 0;
        u8 byte;
        // The wait before an event is stored in groups of 7 bits, highest first, and a set top bit
        // means that another byte follows. The bytes 0x81 0x48 give 1 * 128 + 72 = 200.
        do delta = delta << 7 | ((byte = Reader_Get<u8>(song, at++)) & 127);
        while (byte & 128);
        waited += delta;
        const u8 operation = Reader_Get<u8>(song, at++);
        ASSERT_LT(operation, std::size(Arguments));
        if (operation == End) break;
        at += Arguments[operation];
    }
    EXPECT_GT(waited, 0u);
}
void checkSongs(std::span<const u8> bank) {
    const SongBankHeader head = Reader_Get<SongBankHeader>(bank, 0);
    // Cuts the view to this bank, so that a song that runs past its end throws and does not read
    // the next bank.
    bank = bank.first(head.size);
    ASSERT_GE(head.songCount, 3) << "the normal song and those of the two masks";
    const std::size_t offsets = sizeof head + head.instrumentCount * sizeof(SongInstrument) + head.drumCount * sizeof(SongDrum);
    // The songs start at the next multiple of 4 behind the offset table: 41 becomes 44, and 44
    // stays. The offsets of the songs count from there.
    const std::size_t songs = (offsets + 2u * head.songCount + 3) & ~std::size_t(3);
    for (std::size_t i = 0; i < head.songCount; ++i) {
        const std::span<const u8> song = bank.subspan(songs + Reader_Get<u16>(bank, offsets + 2 * i));
        // A song repeats the layout of its bank: a header, a table of 2-byte offsets, and the
        // tracks from the next multiple of 4.
        const std::size_t tracks = Reader_Get<SongHeader>(song, 0).trackCount, first = (sizeof(SongHeader) + 2 * tracks + 3) & ~std::size_t(3);
        for (std::size_t t = 0; t < tracks; ++t) checkTrack(song, first + Reader_Get<u16>(song, sizeof(SongHeader) + 2 * t));
    }
}
}  // namespace

TEST(TestDisc, SoundArchiveHoldsEveryBank) {
    const FileData file = disc().file("SOUNDS/KART.HWL").value();
    const SoundArchiveHeader head = Reader_Get<SoundArchiveHeader>(file, 0);
    EXPECT_EQ(head.magic, ids::SoundArchiveMagic);
    EXPECT_GE(head.effectCount, u32(ids::SoundCountMin));
    EXPECT_GE(head.engineCount, u32(ids::EngineSound::TableEntries));
    ASSERT_GE(head.sampleBankCount, u32(ids::SampleBank::Count));
    ASSERT_GE(head.songBankCount, u32(ids::SongBank::Count));
    // The tables follow the header without gaps, so each one starts where the one before it ends,
    // and a wrong count would shift all that come later.
    const std::size_t effects = sizeof head + head.sampleCount * sizeof(SoundSample), engines = effects + head.effectCount * sizeof(SoundEffect);
    const std::size_t banks = engines + head.engineCount * sizeof(EngineSoundEntry), songs = banks + 2 * head.sampleBankCount;
    // The stored length does not include the header, and the last table must end exactly there.
    EXPECT_EQ(sizeof head + head.tableBytes, songs + 2 * head.songBankCount);
    for (u32 i = 0; i < head.effectCount; ++i) EXPECT_LT(Reader_Get<SoundEffect>(file, effects + i * sizeof(SoundEffect)).sample, head.sampleCount);
    for (u32 i = 0; i < head.engineCount; ++i) EXPECT_LT(Reader_Get<EngineSoundEntry>(file, engines + i * sizeof(EngineSoundEntry)).sample, head.sampleCount);

    const std::span<const u8> all(file);
    for (u32 i = 0; i < head.sampleBankCount; ++i) {
        // The table gives the start of a bank as a sector number, so 10 means byte 20,480.
        const std::size_t start = Reader_Get<u16>(file, banks + 2 * i) * DiscReader::UserBytes;
        // The first sector of a bank is its list of samples, and the sound data follows it. Sizes
        // are in units of 8 bytes: samples of 100 and 50 make a bank of 2,048 + 1,200 bytes.
        std::size_t end = start + DiscReader::UserBytes;
        for (u32 s = 0; s < Reader_Get<u16>(file, start); ++s) {
            const u16 sample = Reader_Get<u16>(file, start + 2 + 2 * s);
            ASSERT_LT(sample, head.sampleCount);
            end += Reader_Get<SoundSample>(file, sizeof head + sample * sizeof(SoundSample)).size * 8u;
        }
        ASSERT_LE(end, file.size());
        ASSERT_LT(end - start, 65'536u) << "many banks are loaded together";
    }
    for (u32 i = 0; i < head.songBankCount; ++i) checkSongs(all.subspan(Reader_Get<u16>(file, songs + 2 * i) * DiscReader::UserBytes));
}
