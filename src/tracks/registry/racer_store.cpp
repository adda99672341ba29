#include "tracks/registry/racer_store.h"

#include "core/files.h"
#include "core/json_bounded.h"
#include "core/refusal.h"
#include "core/text.h"

#include <algorithm>
#include <cstdio>
#include <functional>
#include <nlohmann/json.hpp>
#include <tuple>

static constexpr const char* ManifestName = "/racer.json";

std::string RacerStore_Folder(const std::string& assets) { return Path_Join(assets, "racers"); }

static std::vector<std::string> foldersIn(const std::string& racersFolder) {  // no links; last what an interrupted update has left
    std::vector<std::string> names;
    std::vector<PlatEntry> entries;
    Plat_ListDir(racersFolder, entries);
    for (const PlatEntry& entry : entries)
        if (entry.kind == PlatKind::Folder) names.push_back(entry.name);
    std::ranges::sort(names, std::greater());
    return names;
}

static std::string readManifest(const std::string& folder, FileError* error = nullptr) {  // empty when there is none
    const auto data = File_ReadWhole(folder + ManifestName, MostRacerManifestBytes, error);
    return data ? std::string(data->begin(), data->end()) : "";
}

static bool isPinned(Bytes data, const RacerFile& file) { return data.size() == file.bytes && Sha256Hex_Equals(file.sha256, Sha256_Hex(data)); }

// ---- what is there
static bool hasAllFiles(const InstalledRacer& racer) {
    const auto isThere = [&](const RacerFile& file) { return !file.bytes || File_ReadSha256Verified(racer.pathOf(file), file.bytes, file.sha256); };
    return isThere(racer.model) && isThere(racer.portrait) && isThere(racer.voices[0]) && isThere(racer.voices[1]);
}

static InstalledRacer readRacer(const std::string& racersFolder, const std::string& folder, const std::string& manifest) {
    InstalledRacer racer;
    static_cast<RacerManifest&>(racer) = RacerManifest_Parse(manifest);
    racer.folder = folder;
    racer.path = racersFolder + "/" + folder;
    racer.manifestSha256 = Sha256_Hex(Bytes_Of(manifest));
    Refuse_If(!hasAllFiles(racer), "a file is missing or does not match racer.json");
    return racer;
}

static std::string whyNoManifest(const std::string& folder, FileError error) {
    if (error == FileError::TooLarge) return "racer.json is too long";
    for (const std::string& inner : foldersIn(folder))
        if (!readManifest(folder + "/" + inner).empty()) return "it lies one folder too deep: move \"" + inner + "\" up into assets/racers";
    return "racer.json is missing";
}

std::vector<InstalledRacer> RacerStore_Scan(const std::string& racersFolder, std::size_t most, std::vector<RefusedRacer>* refused) {
    std::vector<InstalledRacer> racers;
    const auto refuse = [&](const std::string& folder, const std::string& reason) {
        std::fprintf(stderr, "[Racers] %s: %s\n", folder.c_str(), reason.c_str());
        if (refused && refused->size() < most) refused->push_back({folder, reason});
    };
    for (const std::string& folder : foldersIn(racersFolder)) {
        FileError error = FileError::None;
        const std::string manifest = readManifest(racersFolder + "/" + folder, &error);
        const bool isLeftover = folder[0] == '.';  // of an update: it counts only where nothing else is
        if (manifest.empty() && isLeftover) continue;
        try {
            if (manifest.empty()) throw Refusal(whyNoManifest(racersFolder + "/" + folder, error));
            InstalledRacer racer = readRacer(racersFolder, folder, manifest);
            const bool isKnown = std::ranges::find(racers, racer.id, &InstalledRacer::id) != racers.end();
            if (isKnown && isLeftover) continue;
            Refuse_If(isKnown, "another folder has the same racer id");
            racers.push_back(std::move(racer));
        } catch (const Refusal& refusal) { refuse(folder, refusal.what()); } catch (const std::exception&) {
            refuse(folder, "racer.json is damaged");
        }
    }
    std::ranges::sort(racers, {}, [](const InstalledRacer& racer) { return std::tie(racer.name, racer.id); });
    if (racers.size() > most) racers.resize(most);
    return racers;
}

// ---- changes
static std::string idOf(const std::string& manifest) {  // empty when it has none
    const auto document = Json_ParseBounded(manifest, MostRacerManifestBytes);
    return document ? Json_Text(*document, "id") : "";
}

static void checkDownload(const RacerManifest& manifest, const RacerDownload& racer) {
    Refuse_If(!isPinned(racer.model, manifest.model) || !isPinned(racer.portrait, manifest.portrait), "a downloaded file does not match racer.json");
    for (int i = 0; i < 2; ++i)
        Refuse_If(manifest.voices[i].bytes && !isPinned(racer.voices[i], manifest.voices[i]), "a downloaded voice file does not match racer.json");
}

static bool writeFiles(const std::string& folder, const RacerManifest& manifest, const RacerDownload& racer) {
    const auto write = [&](const RacerFile& file, Bytes data) { return !file.bytes || File_WriteWhole(folder + "/" + file.name, data) == FileError::None; };
    return Dir_Create(folder) && File_WriteTextWhole(folder + ManifestName, racer.manifest) == FileError::None && write(manifest.model, racer.model) &&
           write(manifest.portrait, racer.portrait) && write(manifest.voices[0], racer.voices[0]) && write(manifest.voices[1], racer.voices[1]);
}

namespace {
class SteppedAside {  // folders that make room for a new one: they come back unless it got there
public:
    explicit SteppedAside(const std::string& racersFolder) : m_racers(racersFolder) {}
    SteppedAside(const SteppedAside&) = delete;
    SteppedAside& operator=(const SteppedAside&) = delete;
    ~SteppedAside() {
        for (const std::string& folder : m_folders) Plat_MoveNew(asideOf(folder), pathOf(folder));
    }

    bool add(const std::string& folder) {
        Dir_DeleteTree(asideOf(folder));  // of an update that was interrupted; the folder itself is there
        m_folders.push_back(folder);
        return Plat_MoveNew(pathOf(folder), asideOf(folder));
    }
    void drop() {
        for (const std::string& folder : m_folders) Dir_DeleteTree(asideOf(folder));
        m_folders.clear();
    }

private:
    std::string pathOf(const std::string& folder) const { return m_racers + "/" + folder; }
    std::string asideOf(const std::string& folder) const { return m_racers + "/." + folder + ".old"; }

    std::string m_racers;
    std::vector<std::string> m_folders;
};
}  // namespace

void RacerStore_Install(const std::string& racersFolder, const std::string& folder, const RacerDownload& racer) {
    Refuse_If(!RacerFiles_IsSafeFolderName(folder), "bad folder name");
    const RacerManifest manifest = RacerManifest_Parse(racer.manifest);
    checkDownload(manifest, racer);

    const std::string target = racersFolder + "/" + folder, staging = racersFolder + "/." + folder + ".part";
    Dir_CreateParents(staging);
    Dir_DeleteTree(staging);
    if (!writeFiles(staging, manifest, racer)) {
        Dir_DeleteTree(staging);
        throw Refusal("could not write the racer's files");
    }
    std::vector<std::string> replaced;
    if (Plat_Stat(target).kind != PlatKind::Missing) replaced.push_back(folder);
    for (const std::string& other : foldersIn(racersFolder))
        if (other != folder && other[0] != '.' && idOf(readManifest(racersFolder + "/" + other)) == manifest.id) replaced.push_back(other);
    SteppedAside old(racersFolder);
    const bool hasRoom = std::ranges::all_of(replaced, [&](const std::string& other) { return old.add(other); });
    if (!hasRoom || !Plat_MoveNew(staging, target)) {
        Dir_DeleteTree(staging);
        throw Refusal("could not move the racer into place");
    }
    old.drop();
    for (const std::string& left : foldersIn(racersFolder))  // by an update that was interrupted
        if (left[0] == '.' && idOf(readManifest(racersFolder + "/" + left)) == manifest.id) Dir_DeleteTree(racersFolder + "/" + left);
}

void RacerStore_Delete(const std::string& racersFolder, const std::string& folder) {
    Refuse_If(!RacerFiles_IsSafeFolderName(folder), "bad folder name");
    const std::string path = racersFolder + "/" + folder;
    Refuse_If(Plat_Stat(path).kind != PlatKind::Folder, "the racer's folder is not there");
    Refuse_If(!Dir_DeleteTree(path), "could not delete the racer's files");
}
