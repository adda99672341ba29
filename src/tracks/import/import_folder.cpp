/*
 * Lists the patches in the import folder and tells from the import record what became of each. A
 * patch is looked up by its digest first, which still works after the file was renamed, and then
 * by its name and size.
 */
#include "tracks/import/import_folder.h"

#include "core/files.h"
#include "core/job.h"
#include "core/refusal.h"
#include "core/text.h"
#include "tracks/import/import_digests.h"

#include <algorithm>

static constexpr std::size_t MostListed = 24, MostGathered = 1024, LongestName = 127;

std::string XdeltaImport_Folder(const std::string& assets) { return Path_Join(assets, "tracks/import"); }

static bool isPatchName(const std::string& name) {
    const std::string lower = Str_Lower(name);
    return Utf8_IsValid(name) && name[0] != '.' && name.size() <= LongestName && (lower.ends_with(".xdelta") || lower.ends_with(".vcdiff"));
}

std::vector<std::string> XdeltaImport_ListImportFolder(const std::string& assets) {
    const std::string folder = XdeltaImport_Folder(assets);
    Dir_Create(folder);
    std::vector<PlatEntry> entries;
    std::vector<std::string> names;
    Plat_ListDir(folder, entries);
    // The limit of 1024 applies before sorting and that of 24 after it. So with up to 1024
    // patches, the first 24 by name are listed, in whatever order the folder returns them.
    for (const PlatEntry& entry : entries)
        if (names.size() < MostGathered && isPatchName(entry.name) && File_IsRegular(Path_Join(folder, entry.name))) names.push_back(entry.name);
    std::ranges::sort(names);
    names.resize(std::min(names.size(), MostListed));
    return names;
}

PatchState PatchState_FromRecord(const ImportRecordEntry& entry) {
    PatchState state = {.installed = i32(entry.tracks.size()), .offered = entry.offered, .failure = entry.failed};
    // If the offered slots are known, only installed tracks in these slots count. Offered slots 1,
    // 2 and 3 with tracks in 2 and 7 give 1 of 3, which is PartlyImported.
    if (entry.offeredSlots) {
        state.offered = i32(entry.offeredSlots->size());
        state.installed = i32(std::ranges::count_if(*entry.offeredSlots, [&entry](i32 slot) { return entry.tracks.contains(slot); }));
    }
    if (state.installed == 0)
        state.outcome = entry.failed.empty() ? PatchOutcome::New : PatchOutcome::Failed;
    else
        state.outcome = state.offered && state.installed >= state.offered ? PatchOutcome::Imported : PatchOutcome::PartlyImported;
    return state;
}

static std::string digestOf(const std::string& path) {  // empty if the file can't be read, or if the job has to stop
    const std::unique_ptr<std::FILE, int (*)(std::FILE*)> file(Plat_OpenLinked(path), std::fclose);
    return file ? Refusal_Catch(nullptr, [&] { return ImportSha256_HexOfFile(file.get(), path); }) : "";
}

static PatchState stateOf(const ImportRecord& record, const std::string& folder, const std::string& name) {
    const std::string path = Path_Join(folder, name);
    const auto size = File_Size(path);
    if (!size) return {};
    const auto mayBe = [bytes = *size](const ImportRecordEntry& entry) { return !entry.sha256.empty() && entry.bytes == bytes; };
    PatchState state;
    // A digest requires reading the whole file, so it is computed only if an entry with a digest
    // has the same size.
    if (std::ranges::any_of(record, mayBe)) {
        const auto entry = std::ranges::find(record, digestOf(path), &ImportRecordEntry::sha256);
        // A failed digest is empty and could equal that of an entry without one, which `mayBe`
        // turns down.
        if (entry != record.end() && mayBe(*entry)) state = PatchState_FromRecord(*entry);
    }
    if (state.outcome != PatchOutcome::New) return state;
    // There is no early exit, so the last entry that fits decides.
    for (const ImportRecordEntry& entry : record)
        if (ImportRecord_IsSameFile(entry, name, *size)) state = PatchState_FromRecord(entry);
    return state;
}

std::vector<PatchState> XdeltaImport_ComputePatchStates(const std::string& assets, const std::vector<std::string>& names) {
    const ImportRecord record = ImportRecord_Load(assets);
    std::vector<PatchState> states;
    for (const std::string& name : names) {
        // The states belong to the names by index, so a stopped job returns none rather than a
        // shorter list.
        if (Job_IsStopped()) return {};
        states.push_back(stateOf(record, XdeltaImport_Folder(assets), name));
    }
    return states;
}
