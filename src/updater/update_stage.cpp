/*
 * Writes an archive's files to disk under staged names, apart from the files in use, and removes
 * them when staging fails or the update is dropped. Staging first clears what an earlier attempt
 * left, then writes a list of names, then the files themselves. Removal goes the other way round
 * and deletes the list last, so an interrupted run leaves a list of what may still be on the disk.
 */
#include "updater/update_install.h"

#include "core/job.h"

#include <algorithm>

static std::vector<std::string> namesOf(const UpdateArchiveEntries& entries) {  // one name for each file, but all runtime files share a single name
    std::vector<std::string> names;
    for (const UpdateArchiveEntry& entry : entries) {
        const std::string name(UpdateFiles_IsRuntimeFile(entry.path) ? RuntimeFolderEntry : entry.path);
        if (std::ranges::find(names, name) == names.end()) names.push_back(name);
    }
    return names;
}

bool UpdateInstall_IsRuntimeLinked(UpdateFileOps& ops, const std::string& program) {
    const std::string folder = UpdateFiles_RuntimeFolder(program);
    return ops.isLink(folder) || ops.isLink(UpdateFiles_StagedName(folder));
}

static bool stageFile(UpdateFileOps& ops, const std::string& program, const UpdateArchiveEntry& entry) {
    const std::string staged = UpdateFiles_StagedPath(program, entry.path), part = staged + ".part";
    // The order matters: a file gets its staged name only after its digest has been checked on
    // disk and its mode set, so a staged name stands for a finished file. A failure leaves the
    // ".part" file to UpdateInstall_DiscardStaged.
    return ops.makeFoldersOf(part) && ops.write(part, entry.bytes) && ops.hasDigest(part, entry.digest) && (!entry.isExecutable || ops.makeExecutable(part)) &&
           ops.rename(part, staged);
}

UpdateResult UpdateInstall_Stage(UpdateFileOps& ops, const std::string& program, const UpdateArchiveEntries& entries, UpdateStagedFiles& staged) {
    staged.clear();
    // While a journal exists, nothing is removed or written, so files that a recovery may need
    // stay as they are.
    if (ops.exists(UpdateFiles_JournalPath(program))) return UpdateResult::NotRestored;
    if (!UpdateFiles_AreInstallable(entries)) return UpdateResult::ArchiveRefused;
    const std::vector<std::string> names = namesOf(entries);
    const bool hasRuntime = std::ranges::find(names, RuntimeFolderEntry) != names.end();
    // Must come before the discarding and writing below, which would otherwise work on a linked
    // folder.
    if (hasRuntime && UpdateInstall_IsRuntimeLinked(ops, program)) return UpdateResult::FileFailed;

    UpdateInstall_DiscardStaged(ops, program, names);  // removes files of an earlier attempt
    std::string list;
    for (const std::string& name : names) list += name + '\n';
    bool isDone = ops.write(UpdateFiles_StagedListPath(program), Bytes_Of(list));
    for (std::size_t i = 0; isDone && i < entries.size(); ++i) {
        isDone = !Job_IsStopped() && stageFile(ops, program, entries[i]);  // the end of the program waits for this thread
        // Also added if the file failed, but then the list is cleared below: the caller gets all
        // files or none.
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
        // Accepts the shared name from namesOf as well as single runtime files. Either way the
        // staged folder is removed once, as a whole.
        if (path == RuntimeFolderEntry || UpdateFiles_IsRuntimeFile(path)) {
            hasRuntime = true;
            continue;
        }
        const std::string target = UpdateFiles_TargetForPlanPath(program, path);
        ops.removeFile(UpdateFiles_PartName(target));
        ops.removeFile(UpdateFiles_PartName(target) + UnfinishedWrite);
        ops.removeFile(UpdateFiles_StagedName(target));
    }
    if (hasRuntime) ops.removeTree(UpdateFiles_StagedName(UpdateFiles_RuntimeFolder(program)));
    ops.removeFile(UpdateFiles_StagedListPath(program));  // deleted last, because the other files are found through this list
}

void UpdateInstall_DiscardStagedFiles(UpdateFileOps& ops, const std::string& program, const UpdateStagedFiles& staged) {
    std::vector<std::string> paths;
    // Paths that aren't safe relative paths are skipped, so that no deletion is derived from them.
    for (const UpdateStagedFile& file : staged)
        if (UpdateFiles_IsSafeRelativePath(file.path)) paths.push_back(file.path);
    UpdateInstall_DiscardStaged(ops, program, paths);
}
