/*
 * Makes archives whose layout and contents differ from the usual ones, as the bits of a seed
 * decide. The low bits of the seed switch parts on, and the bits above them form `choice`, which
 * picks among the forms of a part. Variant_Make sets global styles, builds the archive under them
 * and clears them again; Variant_Archive and Variant_Sounds then patch finished archives in place.
 * The order of the patches matters, because some move the very words, entries or files that others
 * look up.
 */
#include "variant.h"

#include "archive.h"
#include "archive_files.h"

#include "core/ids/character.h"
#include "core/ids/geometry.h"
#include "core/ids/sound.h"
#include "full_size.h"
#include "game/engine/formats/level_format.h"
#include "game/engine/formats/nav_path.h"
#include "game/engine/loading/track_films.h"
#include "game/engine/sound/sound_format.h"
#include "icons.h"
#include "packed_frames.h"
#include "samples.h"
#include "skybox.h"
#include "spare_fields.h"

#include <cctype>
#include <map>
#include <numeric>
#include <random>

namespace {
// True for the words of a level's header that have the same place on every disc.
bool isCertain(u32 at) {
    // Each range includes its start but not its end: {12, 20} covers the words at 12 and 16. Word
    // 0 has to be here, since `Order::apply`, `emptyScenes` and `moveZones` find the mesh offset
    // there.
    constexpr u32 Ranges[][2] = {{0, 4}, {12, 20}, {60, 64}, {108, 216}, {308, 312}, {328, 336}, {392, 396}};
    return std::any_of(std::begin(Ranges), std::end(Ranges), [=](const auto& range) { return at >= range[0] && at < range[1]; });
}

// Offsets in a level's header of counts whose lists are in the next word.
constexpr u32 Lists[] = {offsetof(LevelHeader, startAnimationCount), offsetof(LevelHeader, animatedVertexCount), offsetof(LevelHeader, cycledVertexCount),
                         offsetof(LevelHeader, pathCount), offsetof(LevelHeader, anglePathCount)};
bool isListed(u32 at) {
    return std::ranges::any_of(Lists, [=](u32 count) { return at == count || at == count + 4; });
}

// The word at `m_header[i]` moves to `m_headerTo[i]`, and likewise for the mesh. The order is
// drawn once in the constructor, so one object must serve all levels.
class Order {  // an order of words in the level header and the mesh record; a disc's levels have the same order
public:
    explicit Order(u32 seed) {
        std::mt19937 random(seed);
        for (u32 at = 0; at < sizeof(LevelHeader); at += 4)
            if (!isCertain(at) && !isListed(at)) m_header.push_back(at);
        // The targets start as copies of the sources and are only shuffled, so each place is
        // written exactly once and no word is lost.
        m_headerTo = m_header;
        m_meshTo = m_mesh;
        std::shuffle(m_headerTo.begin(), m_headerTo.end(), random);
        std::vector<u32> lists(std::begin(Lists), std::end(Lists));
        std::shuffle(lists.begin(), lists.end(), random);
        // A count and its list move as a pair, to the place of another pair, so the list still
        // follows its count directly. Shuffling them with the single words would part them.
        for (std::size_t i = 0; i < lists.size(); ++i)
            for (const u32 word : {0, 4}) m_header.push_back(Lists[i] + word), m_headerTo.push_back(lists[i] + word);
        std::shuffle(m_meshTo.begin(), m_meshTo.end(), random);
    }
    void apply(ArchiveFiles& files, std::size_t payload, std::size_t map) const {
        const u32 mesh = files.word(payload);
        std::vector<std::pair<u32, u32>> ways;
        for (std::size_t i = 0; i < m_header.size(); ++i) ways.emplace_back(m_header[i], m_headerTo[i]);
        // Mesh places are made relative to the payload, like the header's. A level without a mesh
        // (offset 0) only has its header changed.
        for (std::size_t i = 0; mesh && i < m_mesh.size(); ++i) ways.emplace_back(mesh + m_mesh[i], mesh + m_meshTo[i]);
        std::vector<u32> words;
        // All words are read before the first is written, as a target is usually also the source
        // of another move.
        for (const auto& [from, to] : ways) words.push_back(files.word(payload + from));
        for (std::size_t i = 0; i < ways.size(); ++i) files.word(payload + ways[i].second) = words[i];
        std::vector<u32> slots;
        for (u32 i = 0; i < files.word(map) / 4; ++i) {
            // The map is a byte length followed by offsets into the payload. An offset whose word
            // has moved must follow it: if the word at 24 went to 40, slot 24 becomes 40. Other
            // slots stay, and sorting puts the list back in ascending order.
            const u32 slot = files.word(map + 4 + 4 * i);
            const auto way = std::find_if(ways.begin(), ways.end(), [=](const auto& one) { return one.first == slot; });
            slots.push_back(way == ways.end() ? slot : way->second);
        }
        std::sort(slots.begin(), slots.end());
        for (std::size_t i = 0; i < slots.size(); ++i) files.word(map + 4 + 4 * i) = slots[i];
    }

private:
    std::vector<u32> m_header, m_headerTo,
        m_mesh = {offsetof(LevelMesh, spare8), offsetof(LevelMesh, spare20), offsetof(LevelMesh, nodes), offsetof(LevelMesh, nodeCount)}, m_meshTo;
};

void changeLevels(ArchiveFiles& files, u32 seed) {
    constexpr u32 MapElsewhere = 1u << 31;
    const Order order(seed);
    ArchiveFiles_EachLevel(files, [&](int level, std::size_t payload) {
        u32& size = files.word(payload - 4);
        const bool split = ids::Archive::levelFiles(level) == 3;
        // With three files the map is the level's third file; otherwise it begins `size` bytes
        // after the payload's start.
        if (seed & VariantPart::Headers) order.apply(files, payload, split ? files.at(ids::Archive::level(level) + 2) : payload + size);
        if (split && seed & VariantPart::Lengths) size |= MapElsewhere;
    });
}

// Each checkpoint names the previous one before the next one.
void turnCheckpoints(ArchiveFiles& files) {
    ArchiveFiles_EachLevel(files, [&](int, std::size_t payload) {
        const LevelHeader header = files.record<LevelHeader>(payload);
        for (u32 i = 0; i < header.checkpointCount; ++i) {
            Checkpoint& point = files.record<Checkpoint>(payload + header.checkpoints.raw + i * sizeof(Checkpoint));
            std::swap(point.next, point.previous), std::swap(point.otherNext, point.otherPrevious);
        }
    });
}

// Paves roads, arenas and hubs with snow and packed earth, in turn.
void coverRoads(ArchiveFiles& files) {
    constexpr u8 Kinds[] = {ids::Terrain::Snow, ids::Terrain::PackedEarth};
    ArchiveFiles_EachLevel(files, [&](int, std::size_t payload) {
        const LevelHeader header = files.record<LevelHeader>(payload);
        // Without a mesh, the empty record has no blocks and the loop below does nothing.
        const LevelMesh mesh = header.mesh.raw ? files.record<LevelMesh>(payload + header.mesh.raw) : LevelMesh{};
        for (u32 i = 0; i < mesh.blockCount; ++i) {
            LevelBlock& block = files.record<LevelBlock>(payload + mesh.blocks.raw + i * sizeof(LevelBlock));
            const bool isRoad = block.quadFlags & ids::QuadFlag::Floor && !(block.quadFlags & ids::QuadFlag::Trigger) && block.terrain == ids::Terrain::Track;
            // The kind follows the index among all blocks, not among road blocks: roads at 3 and 5
            // both get packed earth.
            if (isRoad) block.terrain = Kinds[i % 2];
        }
        for (u32 lane = 0; header.lanes.raw && lane < 3; ++lane) {
            const std::size_t path = payload + files.word(payload + header.lanes.raw + 4 * lane);
            for (i32 i = 0; i < files.record<NavPath>(path).frameCount; ++i) {
                u16& flags = files.record<NavFrame>(path + sizeof(NavPath) + std::size_t(i) * sizeof(NavFrame)).flags;
                // Only frames without a terrain are changed; the OR depends on those bits being 0.
                if (!(flags & NavFlag::TerrainMask)) flags |= u16(Kinds[i % 2] << NavFlag::TerrainShift);
            }
        }
    });
}

void renameKarts(Blob& archive) {
    for (const ids::CharacterInfo& character : ids::CharacterTable) {
        char usual[16] = {}, other[16] = {'k'};
        // At most 15 characters are copied, so the last byte stays 0. Comparing all 16 bytes
        // includes the padding, so a name that merely begins a longer one doesn't match. The new
        // name also fills 16 bytes, so nothing in the archive shifts.
        character.model.copy(usual, sizeof usual - 1);
        character.model.copy(other + 1, sizeof other - 2);
        for (std::size_t at = 0; at + sizeof usual <= archive.size(); at += 4)
            if (std::memcmp(archive.data() + at, usual, sizeof usual) == 0) std::memcpy(archive.data() + at, other, sizeof other);
    }
}

// Stores each block's checkpoint in another byte of the block.
void moveZones(ArchiveFiles& files, u32 choice) {
    ArchiveFiles_EachLevel(files, [&](int, std::size_t payload) {
        if (!files.word(payload)) return;
        const LevelMesh& mesh = files.record<LevelMesh>(payload + files.word(payload));
        for (u32 i = 0; i < mesh.blockCount; ++i) {
            LevelBlock& block = files.record<LevelBlock>(payload + mesh.blocks.raw + i * sizeof(LevelBlock));
            // All blocks use the same spare byte. The swap leaves that byte's old value in the
            // usual field, so reading a checkpoint there gives the spare's content.
            std::swap(block.checkpoint, block.spare57[choice % std::size(block.spare57)]);
        }
    });
}

// Menus and scenes then consist of objects and a sky, and bring no path for the camera.
void emptyScenes(Blob& archive) {
    ArchiveFiles files(archive);
    ArchiveFiles_EachLevel(files, [&](int level, std::size_t payload) {
        // The first word is the mesh offset. Steps that run later, such as `coverRoads` and
        // `moveZones`, take 0 as no mesh and skip it.
        if (!ids::isDrivenLevel(level)) files.word(payload) = files.word(payload + offsetof(LevelHeader, flight)) = 0;
    });
}

// The first entry for texts then leads to a file without texts, and the second to a language that nobody speaks.
void changeLanguages(ArchiveFiles& files) {
    using namespace ids::Archive;
    constexpr std::size_t FirstText = 8;  // where the file says where its first text begins
    const ArchiveFiles::Entry english = files.entry(Language0);
    Blob foreign = files.read(Language0);
    // Only letters after the offsets change, each to the next code ('A' to 'B', 'z' to '{'), so
    // every text keeps its place and length.
    for (std::size_t at = Blob_At<u32>(foreign, FirstText); at < foreign.size(); ++at) foreign[at] += std::isalpha(foreign[at]) != 0;
    files.replace(Language0, foreign);
    const ArchiveFiles::Entry other = files.entry(Language0);
    // `english` was saved before the replacement and `other` after it. All eight entries get
    // English first, then two are overwritten: 0 leads to the shared textures, 1 to the foreign
    // texts, 2 to 7 to English.
    for (int language = 0; language < 8; ++language) files.entry(Language0 + language) = english;
    files.entry(Language0) = files.entry(SharedVram);
    files.entry(Language0 + 1) = other;
}

void removeFigures(Blob& archive) {
    ArchiveFiles files(archive);
    // Only the entries change; the figures' data stays in the archive unless `reordered` later
    // copies just the files that entries lead to.
    for (int file = ids::Archive::TitlePicture1 + 1; file < ids::Archive::MenuExtra; ++file) files.entry(file) = files.entry(ids::Archive::MenuExtra);
}

// Turns the records of the tracks' maps, whose pictures stay, and gives them another size.
void turnMaps(ArchiveFiles& files, u32 choice) {
    ArchiveFiles_EachLevel(files, [&](int level, std::size_t payload) {
        const u32 spawns = files.word(payload + offsetof(LevelHeader, spawns));
        if (!spawns || ids::LevelTable[std::size_t(level)].kind != ids::LevelKind::Race) return;
        MapRecord& map = files.record<MapRecord>(payload + files.word(payload + spawns + offsetof(SpawnRecords, map)));
        // The result is 1 to 3, never 0.
        map.orientation = u16(1 + choice % 3);
        map.width /= 2;
        // The range shrinks to its lower half to match the halved width: from -600 to 1000 becomes
        // -600 to 200, so the scale stays the same.
        map.maxX = i16((map.maxX + map.minX) / 2);
    });
}

// Replaces each track's film by that of the next track, or by a file that is no film: the shared textures, or the track's textures.
void changeFilms(Blob& archive, u32 choice) {
    constexpr int Tracks = 18;
    ArchiveFiles files(archive);
    const ArchiveFiles::Entry first = files.entry(TrackFilm0);
    for (int track = 0; track < Tracks; ++track) {
        // Entries are overwritten in ascending order, so the next one is still unchanged here. The
        // last track needs the saved `first`, because entry 0 is long replaced.
        const ArchiveFiles::Entry next = track + 1 < Tracks ? files.entry(TrackFilm0 + track + 1) : first;
        // A remainder of 2 gives the next film, 1 the shared textures and 0 the track's own file.
        files.entry(TrackFilm0 + track) = choice % 3 == 2 ? next : files.entry(choice % 3 ? ids::Archive::SharedVram : ids::Archive::level(track));
    }
}

// Puts the files in another order, with random data between them.
Blob reordered(Blob archive, u32 seed) {
    constexpr std::size_t Sector = ArchiveFiles::Sector;
    constexpr u32 MostBetween = 24;
    ArchiveFiles files(archive);
    std::mt19937 random(seed);
    std::vector<std::vector<int>> sharing;  // for each file of the archive: the entries that lead to it
    std::map<i32, std::size_t> places;
    for (int i = 0; i < int(files.word(4)); ++i) {
        // Entries with the same start sector form one group, so a shared file is copied once and
        // stays shared.
        const auto [found, fresh] = places.try_emplace(files.entry(i).sector, sharing.size());
        if (fresh) sharing.emplace_back();
        sharing[found->second].push_back(i);
    }
    std::shuffle(sharing.begin(), sharing.end(), random);
    // The map is sorted by sector, so its first key is where the files begin; everything before
    // it, with the entry table, is copied as it is.
    const std::size_t first = std::size_t(places.begin()->first) * Sector;
    Blob out(archive.begin(), archive.begin() + std::ptrdiff_t(first));
    ArchiveFiles moved(out);
    for (const std::vector<int>& entries : sharing) {
        // This adds 0 to 23 whole sectors, so the next file still starts on a sector boundary.
        for (u32 word = random() % MostBetween * Sector / 4; word; --word) Blob_Add(out, u32(random()));
        const i32 sector = i32(out.size() / Sector);
        Blob_Add(out, files.read(entries[0]));
        Blob_Pad(out, Sector);
        for (const int entry : entries) moved.entry(entry).sector = sector;
    }
    return out;
}

// Removes about a third of the ids, so that the game doesn't find these models and icons by id.
class Gaps {
public:
    // One generator serves all calls, so the ids that go depend on the order in which lists are
    // visited.
    Gaps(ArchiveFiles& files, u32 seed) : m_files(files), m_random(seed) {}
    void ofIcons(std::size_t payload, u32 header) {
        if (!header) return;
        const std::size_t at = payload + header;
        for (u32 i = 0; i < m_files.word(at); ++i) maybe(payload + m_files.word(at + 4) + i * sizeof(IconEntry) + offsetof(IconEntry, id));
        // the count and the list's offset are in either order; the count is the smaller word
        const auto [count, list] = std::minmax(m_files.word(at + 8), m_files.word(at + 12));
        for (u32 i = 0; i < count; ++i) maybe(payload + m_files.word(payload + list + 4 * i) + offsetof(IconGroup, id));
    }
    void ofModels(std::size_t payload, u32 list) {
        // The list holds offsets from the payload and ends with a 0 word; a `list` of 0 means
        // there is none.
        for (std::size_t at = payload + list; list && m_files.word(at); at += 4) maybe(payload + m_files.word(at) + offsetof(ModelRecord, id));
    }

private:
    void maybe(std::size_t id) {
        // Only the low half of the word is set, so the field beside the id survives: 0x00120005
        // becomes 0x0012FFFF.
        if (m_random() % 3 == 0) m_files.word(id) |= 0xFFFF;
    }
    ArchiveFiles& m_files;
    std::mt19937 m_random;
};

void leaveGaps(Blob& archive, u32 seed) {
    using namespace ids::Archive;
    ArchiveFiles files(archive);
    Gaps gaps(files, seed);
    ArchiveFiles_EachLevel(files, [&](int, std::size_t payload) {
        gaps.ofIcons(payload, files.word(payload + offsetof(LevelHeader, icons)));
        gaps.ofModels(payload, files.word(payload + offsetof(LevelHeader, models)));
    });
    for (int file = PackOnePlayer0; file < MediumModel0; ++file) {
        const std::size_t payload = files.at(file) + 4;
        if (!files.isNew(file)) continue;
        // A pack has no LevelHeader: its first word leads to the icons, and its model list starts
        // at offset 4.
        gaps.ofIcons(payload, files.word(payload));
        gaps.ofModels(payload, 4);
    }
}
}  // namespace

Blob Variant_Make(u32 seed) {
    const auto has = [=](u32 part) { return (seed & part) != 0; };
    const u32 choice = seed >> VariantPart::Bits;
    if (has(VariantPart::Models)) FrameStyle_Choose(choice);
    g_iconStyle = {has(VariantPart::Groups), has(VariantPart::Letters) ? seed : 0, has(VariantPart::GroupsFirst), has(VariantPart::Numbers)};
    // 0 stands for no special form, hence the + 1: a `choice` of 5 gives form 3.
    g_skyStyle = {has(VariantPart::SkyForms) ? choice % 3 + 1 : 0, has(VariantPart::SkyWays), has(VariantPart::SkyWays) && choice % 2,
                  has(VariantPart::EmptySkies), u16(has(VariantPart::Spares) ? seed >> 8 : 0)};
    Blob archive = Archive_Make();
    // The styles are global, so they are cleared for the next archive to start from the defaults.
    g_frameStyle = {};
    g_iconStyle = {};
    g_skyStyle = {};
    return archive;
}

void Variant_Archive(Blob& archive, u32 seed) {
    const u32 choice = seed >> VariantPart::Bits;
    if (seed & VariantPart::Missing) leaveGaps(archive, seed);
    if (seed & VariantPart::Films) changeFilms(archive, choice);
    if (seed & VariantPart::Scenes) emptyScenes(archive);
    if (seed & VariantPart::Figures) removeFigures(archive);
    if (ArchiveFiles files(archive); seed & VariantPart::Spares) Spares_Fill(files, seed);
    if (ArchiveFiles files(archive); seed & VariantPart::Zones) coverRoads(files);
    if (ArchiveFiles files(archive); seed & VariantPart::Zones) moveZones(files, choice);
    if (ArchiveFiles files(archive); seed & VariantPart::Headers) turnCheckpoints(files);
    if (ArchiveFiles files(archive); seed & VariantPart::Maps) turnMaps(files, choice);
    ArchiveFiles files(archive);
    // This comes after the steps that read fields through LevelHeader, because the fields no
    // longer lie at those offsets once the words have moved.
    if (seed & (VariantPart::Headers | VariantPart::Lengths)) changeLevels(files, seed);
    if (seed & VariantPart::Languages) changeLanguages(files);
    if (seed & VariantPart::Names) renameKarts(archive);
    if (seed & VariantPart::Sizes) FullSize_Levels(archive);
    // Files get new sectors here, so it runs last, when the entries are final.
    if (seed & VariantPart::Order) archive = reordered(std::move(archive), seed);
}

// Puts every second sound into a bank that no level calls its own. The first song bank gets no song.
static void splitSounds(Blob& archive) {
    constexpr std::size_t Elsewhere = 40;
    const auto header = Blob_At<SoundArchiveHeader>(archive, 0);
    // Two u16 sector tables end the header area, sample banks before song banks. With 3 sample and
    // 2 song banks, `songs` is 4 bytes and `banks` 10 bytes before the end.
    const std::size_t songs = sizeof header + header.tableBytes - 2 * header.songBankCount, banks = songs - 2 * header.sampleBankCount;
    const auto sectorOf = [&](std::size_t place) -> u16& { return Blob_At<u16>(archive, place); };
    const auto add = [&](std::size_t place, const Blob& bank) {
        const u16 sector = u16(archive.size() / ArchiveFiles::Sector);
        archive.insert(archive.end(), bank.begin(), bank.end());
        Blob_Pad(archive, ArchiveFiles::Sector);
        // The reference is fetched only after the insertion, which may move the archive's memory.
        // The sector number must fit in 16 bits.
        sectorOf(place) = sector;
    };
    const std::size_t usual = sectorOf(banks) * ArchiveFiles::Sector;
    Blob halves[2], samples[2];
    for (Blob& half : halves) Blob_Add(half, u16(SampleCount / 2));
    // The usual bank's first sector holds its list of ids; the samples follow it, packed in id
    // order.
    auto at = archive.begin() + std::ptrdiff_t(usual + ArchiveFiles::Sector);
    // The bound is rounded down to an even number, so both halves hold SampleCount / 2 samples, as
    // their first word says. Sizes count units of 8 bytes.
    for (u16 i = 0; i < SampleCount / 2 * 2; ++i) {
        const std::ptrdiff_t bytes = Blob_At<SoundSample>(archive, sizeof header + i * sizeof(SoundSample)).size * 8;
        Blob_Add(halves[i & 1], i);
        samples[i & 1].insert(samples[i & 1].end(), at, at + bytes);
        at += bytes;
    }
    for (int i = 0; i < 2; ++i) {
        Blob_Pad(halves[i], ArchiveFiles::Sector);
        halves[i].insert(halves[i].end(), samples[i].begin(), samples[i].end());
    }
    add(banks, halves[0]);
    // Banks that shared the usual one now share its even half. Bank 0 already has its new sector,
    // so the search compares with the saved `usual`.
    for (std::size_t i = 1; i < header.sampleBankCount; ++i)
        if (sectorOf(banks + 2 * i) * ArchiveFiles::Sector == usual) sectorOf(banks + 2 * i) = sectorOf(banks);
    // The odd half comes after the loop, which could otherwise redirect this entry too. The table
    // must have more than 40 sample banks.
    add(banks + 2 * Elsewhere, halves[1]);
    Blob noSongs;
    Blob_Add(noSongs, SongBankHeader{sizeof(SongBankHeader), 0, 0, 0});
    add(songs, noSongs);
}

void Variant_Sounds(Blob& archive, u32 seed) {
    // The multiplier is odd, so different seeds give different words.
    if (seed & VariantPart::Sounds) Blob_At<u32>(archive, 0) = seed * 0x9E3779B9u;
    if (seed & VariantPart::Sizes) FullSize_Sounds(archive);
    if (seed & VariantPart::Sounds) splitSounds(archive);
}
