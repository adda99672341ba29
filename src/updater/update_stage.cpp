#include "updater/update_install.h"

#include "core/job.h"

#include <algorithm>

static std::vector<std::string> namesOf(const UpdateArchiveEntries& entries) {  // all runtime files together have one name
    std::vector<std::string> names;
    bool hasRuntime = false;
    for (const UpdateArchiveEntry& entry : entries) {
        const bool isRuntime = UpdateFiles_IsRuntimeFile(entry.path);
        if (!isRuntime || !hasRuntime) names.push_back(isRuntime ? std::string(RuntimeFolderEntry) : entry.path);
        hasRuntime |= isRuntime;
    }
    return names;
}

static bool isStageable(const UpdateArchiveEntries& entries) {
    const auto count = [&](auto test) { return std::count_if(entries.begin(), entries.end(), [&](const UpdateArchiveEntry& e) { return test(e.path); }); };
    const auto isSound = [](const UpdateArchiveEntry& e) { return UpdateFiles_IsSafeRelativePath(e.path) && e.bytes.size() <= MostUpdateFile; };
    const bool hasRuntime = count(UpdateFiles_IsRuntimeFile) > 0;
    const auto markers = count([](std::string_view path) { return path == RuntimeMarkerFile; });
    return std::all_of(entries.begin(), entries.end(), isSound) && count(UpdateFiles_IsProgramFile) == 1 && (!hasRuntime || markers == 1);
}

bool UpdateInstall_IsRuntimeLinked(UpdateFileOps& ops, const std::string& program) {
    const std::string folder = UpdateFiles_RuntimeFolder(program);
    return ops.isLink(folder) || ops.isLink(UpdateFiles_StagedName(folder));
}

static bool makeFoldersOf(UpdateFileOps& ops, const std::string& program, const std::string& relative) {
    for (std::size_t slash = relative.find('/'); slash != relative.npos; slash = relative.find('/', slash + 1)) {
        const std::string folder = UpdateFiles_ResolveTarget(program, relative.substr(0, slash));
        if ((!ops.exists(folder) && !ops.makeFolder(folder)) || ops.isLink(folder)) return false;
    }
    return true;
}

static bool stageFile(UpdateFileOps& ops, const std::string& program, const UpdateArchiveEntry& entry) {
    const std::string staged = UpdateFiles_StagedPath(program, entry.path), part = staged + ".part";
    return Sha256_Hex(entry.bytes) == entry.digest && makeFoldersOf(ops, program, UpdateFiles_StagedRelative(entry.path)) && ops.write(part, entry.bytes) &&
           ops.hasDigest(part, entry.digest) && (!entry.isExecutable || ops.makeExecutable(part)) && ops.rename(part, staged);
}

UpdateResult UpdateInstall_Stage(UpdateFileOps& ops, const std::string& program, const UpdateArchiveEntries& entries, UpdateStagedFiles& staged) {
    staged.clear();
    if (ops.exists(UpdateFiles_JournalPath(program))) return UpdateResult::NotRestored;
    if (!isStageable(entries)) return UpdateResult::ArchiveRefused;
    const std::vector<std::string> names = namesOf(entries);
    const bool hasRuntime = std::find(names.begin(), names.end(), RuntimeFolderEntry) != names.end();
    if (hasRuntime && UpdateInstall_IsRuntimeLinked(ops, program)) return UpdateResult::FileFailed;

    UpdateInstall_DiscardStaged(ops, program, names);  // removes files of an earlier attempt
    std::string list;
    for (const std::string& name : names) list += name + '\n';
    bool isDone = ops.writeText(UpdateFiles_StagedListPath(program), list);
    for (std::size_t i = 0; isDone && i < entries.size(); ++i) {
        isDone = !Job_IsStopped() && stageFile(ops, program, entries[i]);  // the program's end waits for this thread
        staged.push_back({entries[i].path, entries[i].digest});
    }
    if (isDone) return UpdateResult::Ok;
    UpdateInstall_DiscardStaged(ops, program, names);
    staged.clear();
    return UpdateResult::FileFailed;
}

void UpdateInstall_DiscardStaged(UpdateFileOps& ops, const std::string& program, const std::vector<std::string>& paths) {
    bool hasRuntime = false;
    for (const std::string& path : paths) {
        if (path == RuntimeFolderEntry || UpdateFiles_IsRuntimeFile(path)) {
            hasRuntime = true;
            continue;
        }
        const std::string target = UpdateFiles_TargetForPlanPath(program, path);
        ops.removeFile(UpdateFiles_PartName(target));
        ops.removeFile(UpdateFiles_StagedName(target));
    }
    if (hasRuntime) ops.removeTree(UpdateFiles_StagedName(UpdateFiles_RuntimeFolder(program)));
    ops.removeFile(UpdateFiles_StagedListPath(program));  // deleted last, because the other files are found through this list
}

void UpdateInstall_DiscardStagedFiles(UpdateFileOps& ops, const std::string& program, const UpdateStagedFiles& staged) {
    std::vector<std::string> paths;
    for (const UpdateStagedFile& file : staged)
        if (UpdateFiles_IsSafeRelativePath(file.path)) paths.push_back(file.path);
    UpdateInstall_DiscardStaged(ops, program, paths);
}
