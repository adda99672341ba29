// Replaces the game's files by the staged ones. The old ones are kept with ".old" after their names. A journal lists the files, so that the next start can
// complete or undo an interrupted install. The program is exchanged last and restored first, so that a new program doesn't meet old files. The journal is
// sealed with a key of this user. Otherwise a game folder from a stranger could hold a journal that replaces this program by another one.
#include "updater/update_install.h"

#include "core/secret_text.h"

#include <algorithm>
#include <sstream>

static constexpr const char* JournalSeal = "update journal";

namespace {
struct PlanRecord {
    std::string path, digest;  // digest: SHA-256 of the new file, or of the runtime's marker file
    bool existed;              // false: the install adds this file or folder
    bool isFolder() const { return path == RuntimeFolderEntry; }
};
using Plan = std::vector<PlanRecord>;

struct Installer {
    UpdateFileOps& ops;
    const std::string& program;

    const std::string journal = UpdateFiles_JournalPath(program), applied = UpdateFiles_AppliedRecordPath(program);

    std::string targetOf(const PlanRecord& record) const { return UpdateFiles_TargetForPlanPath(program, record.path); }
    bool remove(const PlanRecord& record, const std::string& path) const { return record.isFolder() ? ops.removeTree(path) : ops.removeFile(path); }
    bool hasNewContent(const PlanRecord& record) const {
        return ops.hasDigest(record.isFolder() ? UpdateFiles_ResolveTarget(program, RuntimeMarkerFile) : targetOf(record), record.digest);
    }

    Plan planOf(const UpdateStagedFiles& staged) const {
        Plan plan;
        for (const auto& [path, digest] : staged) {
            const bool isMarker = path == RuntimeMarkerFile;  // true: this file stands for the whole runtime
            if (isMarker || !UpdateFiles_IsRuntimeFile(path)) plan.push_back({isMarker ? std::string(RuntimeFolderEntry) : path, digest, false});
        }
        std::ranges::stable_sort(plan, {}, [](const PlanRecord& record) { return UpdateFiles_IsProgramFile(record.path) ? 2 : int(record.isFolder()); });
        for (PlanRecord& record : plan) record.existed = ops.exists(targetOf(record));
        return plan;
    }

    bool writeJournal(const std::string& tag, const Plan& plan) const {
        std::string text = "applying\n" + tag + '\n';
        for (const PlanRecord& record : plan) text += record.path + '\t' + record.digest + '\t' + (record.existed ? '1' : '0') + '\n';
        const std::string sealed = Secret_Protect(text, JournalSeal);
        return !sealed.empty() && ops.write(journal, Bytes_Of(sealed));
    }

    bool readJournal(std::string& tag, Plan& plan) const {  // false unless this user's program has written the journal
        const auto data = ops.read(journal, MostUpdateList);
        std::istringstream text(Secret_Unprotect(std::string(data ? Text_Of(*data) : ""), JournalSeal));
        std::getline(std::getline(text, tag), tag);  // the tag is in the second line
        for (PlanRecord record; std::getline(text, record.path, '\t') && text >> record.digest >> record.existed >> std::ws;) plan.push_back(record);
        return !plan.empty();
    }

    bool writeAppliedRecord(const std::string& tag, const Plan& plan) const {
        std::string text = tag + '\n';
        for (const PlanRecord& record : plan)
            if (ops.exists(UpdateFiles_OldName(targetOf(record)))) text += record.path + '\n';
        const auto present = ops.read(applied, MostUpdateList);  // the same record isn't written again: after an interrupted install the disk may be full
        return (present && std::ranges::equal(*present, Bytes_Of(text))) || ops.write(applied, Bytes_Of(text));
    }

    // must run before the journal is written: recovery would take these old copies for files that this install has replaced
    bool clearOldCopies(const Plan& plan) const {
        UpdateInstall_RemoveRollbackCopies(ops, program);
        const auto clear = [this](const PlanRecord& record) { return remove(record, UpdateFiles_OldName(targetOf(record))); };
        return !ops.exists(applied) && std::ranges::all_of(plan, clear);
    }

    bool keepOld(const std::string& target) const {
        const std::string old = UpdateFiles_OldName(target), part = UpdateFiles_PartName(target);
        return ops.link(target, old) || (ops.copy(target, part) && ops.rename(part, old));
    }

    bool swapIn(const PlanRecord& record) const {
        const std::string target = targetOf(record), staged = UpdateFiles_StagedName(target);
        if (!record.existed) return ops.rename(staged, target);
        if (record.isFolder()) return ops.rename(target, UpdateFiles_OldName(target)) && ops.rename(staged, target);
        return keepOld(target) && ops.replace(staged, target);
    }

    bool takeOut(const PlanRecord& record) const {
        const std::string target = targetOf(record), staged = UpdateFiles_StagedName(target);
        if (!record.isFolder()) return ops.removeFile(target);
        // renamed, not deleted: the next start might not recognise a half-deleted folder as part of this install
        return ops.removeTree(staged) && ops.rename(target, staged);
    }

    bool putBack(const PlanRecord& record) const {
        const std::string target = targetOf(record), old = UpdateFiles_OldName(target);
        const bool isThere = ops.exists(target);
        if (!ops.exists(old)) return record.existed ? isThere : !isThere || !hasNewContent(record) || takeOut(record);
        if (!isThere) return ops.rename(old, target);
        if (!record.isFolder() && ops.hasDigest(target, ops.digestOf(old))) return ops.removeFile(old);
        if (!hasNewContent(record)) return false;  // other content is not part of this install and is kept
        return record.isFolder() ? takeOut(record) && ops.rename(old, target) : ops.replace(old, target);
    }

    bool putBack(const Plan& plan) const {
        bool isDone = true;
        for (auto record = plan.rbegin(); record != plan.rend(); ++record) isDone &= putBack(*record);
        return isDone;
    }

    UpdateRecovery endInterrupted() const {
        std::string tag;
        Plan plan;
        if (!readJournal(tag, plan)) {
            ops.removeTree(journal);  // a stranger's game folder may have a folder in place of the journal
            return UpdateRecovery::Nothing;
        }
        const bool isInstalled = std::ranges::all_of(plan, [this](const PlanRecord& record) { return hasNewContent(record); });
        const bool isEnded = isInstalled ? writeAppliedRecord(tag, plan) : putBack(plan) && ops.removeFile(applied);
        if (!isEnded || !ops.removeFile(journal)) return UpdateRecovery::Incomplete;
        return isInstalled ? UpdateRecovery::Nothing : UpdateRecovery::Undone;
    }

    UpdateRecovery judgeAppliedRecord(std::string_view runningVersion) const {
        const std::vector<std::string> lines = ops.readLines(applied);
        const auto running = UpdateFiles_ParseBuildVersion(runningVersion);
        VersionParts installed;
        const bool isKnown = !lines.empty() && UpdateFiles_IsReleaseTag(lines[0]) && Version_Parse(lines[0], installed);
        if (isKnown && running && !running->isPreRelease && running->parts == installed) return UpdateRecovery::FirstStart;
        ops.removeFile(applied);
        return UpdateRecovery::RestoredByHand;
    }
};
}  // namespace

static bool isUnchanged(UpdateFileOps& ops, const std::string& program, const UpdateStagedFiles& staged) {
    return UpdateFiles_AreInstallable(staged) &&
           std::ranges::all_of(staged, [&](const UpdateStagedFile& file) { return ops.hasDigest(UpdateFiles_StagedPath(program, file.path), file.digest); });
}

UpdateResult UpdateInstall_Apply(UpdateFileOps& ops, const std::string& program, const UpdateStagedFiles& staged, const std::string& tag) {
    const Installer installer{ops, program};
    const auto giveUp = [&](UpdateResult result) {
        UpdateInstall_DiscardStagedFiles(ops, program, staged);
        return result;
    };
    if (ops.exists(installer.journal)) return UpdateResult::NotRestored;
    if (!isUnchanged(ops, program, staged) || !UpdateFiles_IsReleaseTag(tag)) return giveUp(UpdateResult::StagedFileChanged);
    if (!ops.exists(program)) return UpdateResult::FileFailed;

    const Plan plan = installer.planOf(staged);
    const bool isDiverted = std::ranges::any_of(plan, &PlanRecord::isFolder) && UpdateInstall_IsRuntimeLinked(ops, program);
    if (isDiverted || !installer.clearOldCopies(plan) || !installer.writeJournal(tag, plan)) return giveUp(UpdateResult::FileFailed);

    const bool isSwapped = std::ranges::all_of(plan, [&](const PlanRecord& record) { return installer.swapIn(record); });
    if (isSwapped && installer.writeAppliedRecord(tag, plan)) {
        ops.removeFile(installer.journal);
        ops.removeFile(UpdateFiles_StagedListPath(program));
        return UpdateResult::Ok;
    }
    if (!installer.putBack(plan)) return giveUp(UpdateResult::NotRestored);
    ops.removeFile(installer.journal);
    return giveUp(UpdateResult::FileFailed);
}

void UpdateInstall_RemoveRollbackCopies(UpdateFileOps& ops, const std::string& program) {
    const Installer installer{ops, program};
    if (ops.exists(installer.journal) || !ops.exists(installer.applied)) return;
    const std::vector<std::string> lines = ops.readLines(installer.applied);
    bool isDone = true;
    for (std::size_t i = 1; i < lines.size(); ++i) {
        const PlanRecord record = {lines[i], {}, true};
        if (UpdateFiles_IsPlanPath(record.path)) isDone &= installer.remove(record, UpdateFiles_OldName(installer.targetOf(record)));
    }
    if (isDone) ops.removeFile(installer.applied);
}

static void discardLeftovers(UpdateFileOps& ops, const std::string& program) {
    std::vector<std::string> paths = ops.readLines(UpdateFiles_StagedListPath(program));
    std::erase_if(paths, [](const std::string& path) { return !UpdateFiles_IsPlanPath(path); });
    paths.insert(paths.end(), {UpdateFiles_ProgramFileName(ArchiveKind::Zip), std::string(RuntimeFolderEntry)});
    for (const std::string& record : {UpdateFiles_JournalPath(program), UpdateFiles_AppliedRecordPath(program), UpdateFiles_StagedListPath(program)})
        ops.removeFile(record + UnfinishedWrite);
    UpdateInstall_DiscardStaged(ops, program, paths);
}

UpdateRecovery UpdateInstall_Recover(UpdateFileOps& ops, const std::string& program, std::string_view runningVersion) {
    const Installer installer{ops, program};
    if (ops.exists(installer.journal) && !Secret_IsKeyReadable()) return UpdateRecovery::Nothing;  // without the key nobody knows who wrote the journal
    const UpdateRecovery outcome = ops.exists(installer.journal) ? installer.endInterrupted() : UpdateRecovery::Nothing;
    if (outcome == UpdateRecovery::Incomplete) return outcome;
    discardLeftovers(ops, program);
    if (outcome == UpdateRecovery::Nothing && ops.exists(installer.applied)) return installer.judgeAppliedRecord(runningVersion);
    return outcome;
}
