/*
 * Gathers the generated files in a list, points the numbered entries of the game's directory at
 * them, and writes directory and data as one block of bytes. An entry holds an index into the
 * list, so several can share a file, and it starts out with the stub. The `add` functions fill
 * ranges of entries through `set`, where the last call wins, so a step that refines a range comes
 * after the one that fills it. `write` comes last and works out the sectors.
 */
#include "archive.h"
#include "core/ids/archive.h"
#include "game/engine/loading/track_films.h"
#include "icons.h"
#include "karts.h"
#include "language.h"
#include "plans.h"
#include "title_figure.h"
#include "track_film.h"
#include <map>

namespace {
constexpr std::size_t Sector = 2048;
// The directory needs 8 bytes plus 8 for each entry, so these 16384 bytes have room for 2047
// entries.
constexpr u32 DirectorySectors = 8;  // the game reads this many sectors

struct DirectoryEntry {
    i32 sector;
    u32 size;
};

Blob stubFile() {  // for unused entries: safe to read as plain bytes, as a file with pointers and as a picture
    constexpr u32 Payload = 64;
    Blob out;
    Blob_Add(out, Payload);
    out.resize(out.size() + Payload);
    Blob_Add(out, u32(0));
    return out;
}

Blob bootPicture() {
    constexpr int Width = 512, Height = 216, X = 512, Y = 268;  // `X`, `Y`: place in video memory where the game expects the picture
    const Picture picture(Width, Height, [](int x, int y) {
        const float slope = float(x) / Width + float(y) / Height;
        return mix(rgb(0x101830), rgb(0x3060A0), slope / 2) * (std::fmod(slope * 8, 1.f) < 0.5f ? 1.f : 0.92f);
    });
    Picture with = picture;
    Picture title(60, 12);
    title.text("TEST DISC", 3, 2, rgb(0xF8E060));
    // The title is 60 dots wide and drawn at six times its size, 360 in all; 76 on either side
    // centres it in the 512.
    with.draw(title.outlined(rgb(0x101020)), 76, 76, 6);
    std::vector<u16> pixels;
    for (const Colour& c : with.texels) pixels.push_back(Colour_Pixel(c));
    return Vram_File({Vram_Image(X, Y, Width, Height, pixels)});
}

class Archive {
public:
    // `m_files` must stay declared before `m_entries`: the call of `add` in this initializer
    // already stores the stub in it.
    Archive() : m_entries(std::size_t(ids::Archive::Count), add(stubFile())) {}

    void set(int first, int count, std::size_t file) { std::fill_n(m_entries.begin() + first, count, file); }
    std::size_t add(Blob file) {
        m_files.push_back(std::move(file));
        return m_files.size() - 1;
    }
    Blob write() const {  // the import of patched discs refuses more than `MostSharing` entries with one copy of a file
        constexpr std::size_t MostSharing = 8;
        std::vector<std::size_t> uses(m_files.size());
        std::vector<DirectoryEntry> places(m_files.size()), entries;
        Blob data;
        for (const std::size_t file : m_entries) {
            // A file is written at its first use and again at its 9th, 17th and so on, so 20
            // entries with one file get three copies. The entries in between take the place of the
            // latest copy, and a file without an entry is not written.
            if (uses[file]++ % MostSharing == 0) {
                places[file] = {i32(DirectorySectors + data.size() / Sector), u32(m_files[file].size())};
                Blob_Add(data, m_files[file]);
                Blob_Pad(data, Sector);
            }
            entries.push_back(places[file]);
        }
        Blob out;
        Blob_Add(out, u32(0));
        Blob_Add(out, u32(entries.size()));
        for (const DirectoryEntry& entry : entries) Blob_Add(out, entry);
        // Pads the directory so that the data begin at sector 8, where the sector numbers above
        // start to count.
        out.resize(DirectorySectors * Sector);
        Blob_Add(out, data);
        return out;
    }

private:
    std::vector<Blob> m_files;
    std::vector<std::size_t> m_entries;
};

void addLevels(Archive& archive) {
    struct Stored {
        std::size_t vram, whole, data, pointers;
    };
    std::map<std::string_view, Stored> made;
    for (int id = 0; id < ids::LevelCount; ++id) {
        const LevelPlan& plan = Plan_ForLevel(id);
        // Plans are told apart by name alone: levels with an equal name share the files made for
        // the first of them.
        const auto [found, fresh] = made.try_emplace(plan.name);
        if (fresh) {
            LevelFiles files = Level_Make(plan);
            found->second = {archive.add(files.vram), archive.add(files.level.file()), archive.add(files.level.data()), archive.add(files.level.pointerMap())};
        }
        const Stored& stored = found->second;
        // tracks and arenas have a pair of files for each of `RaceFiles`
        const int first = ids::Archive::level(id), variants = id < 25 ? 4 : 1;
        for (int i = 0; i < variants; ++i) {
            archive.set(first + 2 * i, 1, stored.vram);
            archive.set(first + 2 * i + 1, 1, ids::Archive::levelFiles(id) == 3 ? stored.data : stored.whole);
        }
        // This is the entry right after a single pair. A level with four pairs has the picture
        // file of its second pair there, so the two cases must not meet.
        if (ids::Archive::levelFiles(id) == 3) archive.set(first + 2, 1, stored.pointers);
    }
}

void addKarts(Archive& archive) {
    using namespace ids::Archive;
    const std::size_t pack = archive.add(Kart_RacePack());
    archive.set(SharedVram + 1, 1, pack);
    for (int first : {PackOnePlayer0, PackDuel0, PackFourPlayers0}) archive.set(first, ids::CharacterCount, pack);
    // The number of Tickard serves as the count here: the characters before Tickard get the duel
    // pack, the others keep the race pack from the loop above.
    archive.set(PackDuel0, num(ids::CharacterId::Tickard), archive.add(Kart_DuelPack()));
    archive.set(PackTwoPlayers0, PackFourBosses - PackTwoPlayers0 + 1, pack);
    for (int i = 0; i < ids::CharacterCount; ++i) {
        const std::size_t single = archive.add(Kart_Single(ids::CharacterId(i)));
        for (int first : {SingleModel0, MediumModel0, LowModel0}) archive.set(first + i, 1, single);
        archive.set(PackAdventure0 + i, 1, archive.add(Kart_ScenePack(ids::CharacterId(i))));
    }
}

void addFigures(Archive& archive) {
    // The number is raised before use, so the first figure lands right behind `TitlePicture1`. An
    // empty figure takes no entry, and the later ones move up.
    int file = ids::Archive::TitlePicture1;
    for (int id = ids::Model::Podium0; id <= ids::Model::PodiumStand; ++id)
        if (const Blob figure = Figure_File(id); !figure.empty()) archive.set(++file, 1, archive.add(figure));
}

void addTrackFilms(Archive& archive) {
    constexpr int Tracks = 18;
    std::map<std::string_view, std::size_t> made;
    for (int level = 0; level < Tracks; ++level) {
        const LevelPlan& plan = Plan_ForLevel(level);
        const auto [found, fresh] = made.try_emplace(plan.name);
        if (fresh) found->second = archive.add(TrackFilm_Make(plan));
        archive.set(TrackFilm0 + level, 1, found->second);
    }
}
}  // namespace

Blob Archive_Make() {
    using namespace ids::Archive;
    // The same language file fills each entry up to the first kart model.
    constexpr int Languages = SingleModel0 - Language0;
    Archive archive;
    addLevels(archive);
    addKarts(archive);
    addTrackFilms(archive);
    addFigures(archive);
    archive.set(Language0, Languages, archive.add(Language_File()));
    archive.set(SharedVram, 1, archive.add(Icons_Shared().vram));
    archive.set(MenuExtra, 1, archive.add(Blob(Sector)));
    const std::size_t picture = archive.add(bootPicture());
    archive.set(BootPicture0, 1, picture);
    archive.set(BootPicture1, 1, picture);
    archive.set(TitlePicture0, 1, archive.add(TitleFigure_Picture()));
    archive.set(TitlePicture1, 1, archive.add(TitleFigure_Model()));
    return archive.write();
}
