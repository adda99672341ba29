// Exchanges the files under a journal. Every step can be undone from the files on the disk, so failed and interrupted installs are undone in the same way.
//
//   a file:      the target gets a second name ".old", then the staged copy replaces it. So there is always a program that can start.
//   the runtime: its folder is renamed to ".old", and the staged folder takes its name.
//
// The program is exchanged last, and restored first: the new program only runs when everything else is in place.
//
// The journal is sealed with a key of this user: otherwise a journal in a stranger's folder could replace this program by another one.
#include "updater/update_install.h"

#include "core/secret_text.h"

#include <algorithm>

static constexpr std::string_view Applying = "applying";
static constexpr const char* JournalSeal = "update journal";

namespace {
struct PlanRecord {
    std::string path, digest;  // digest of the new content
    bool existed;              // the file existed before the install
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
    bool isInstalled(const Plan& plan) const;

    bool clearOldCopies(const Plan& plan) const;
    bool writeJournal(const std::string& tag, const Plan& plan) const;
    bool writeAppliedRecord(const std::string& tag, const Plan& plan) const;
    bool keepOld(const std::string& target) const;
    bool swapIn(const PlanRecord& record) const;
    bool takeOut(const std::string& folder) const;
    bool putBackFolder(const PlanRecord& record) const;
    bool putBackFile(const PlanRecord& record) const;
    bool putBack(const Plan& plan) const;
    UpdateRecovery endInterrupted() const;
    UpdateRecovery judgeAppliedRecord(std::string_view runningVersion) const;
};
}  // namespace

bool Installer::isInstalled(const Plan& plan) const {
    return UpdateFiles_IsProgramFile(plan.back().path) && std::all_of(plan.begin(), plan.end(), [&](const PlanRecord& r) { return hasNewContent(r); });
}

// ---- the plan
static Plan planOf(const UpdateStagedFiles& staged) {
    Plan plan;
    PlanRecord program, runtime;
    for (const UpdateStagedFile& file : staged) {
        if (UpdateFiles_IsProgramFile(file.path))
            program = {file.path, file.digest, true};
        else if (file.path == RuntimeMarkerFile)
            runtime = {std::string(RuntimeFolderEntry), file.digest, false};
        else if (!UpdateFiles_IsRuntimeFile(file.path))
            plan.push_back({file.path, file.digest, false});
    }
    if (!runtime.path.empty()) plan.push_back(runtime);
    plan.push_back(program);
    return plan;
}

static bool hasRuntime(const UpdateStagedFiles& staged) {
    return std::any_of(staged.begin(), staged.end(), [](const UpdateStagedFile& file) { return UpdateFiles_IsRuntimeFile(file.path); });
}

static bool isUnchanged(UpdateFileOps& ops, const std::string& program, const UpdateStagedFiles& staged, const std::string& tag) {
    const auto isSound = [&](const UpdateStagedFile& file) {
        return UpdateFiles_IsSafeRelativePath(file.path) && ops.hasDigest(UpdateFiles_StagedPath(program, file.path), file.digest);
    };
    const auto programs = std::count_if(staged.begin(), staged.end(), [](const UpdateStagedFile& file) { return UpdateFiles_IsProgramFile(file.path); });
    const bool hasMarker = std::any_of(staged.begin(), staged.end(), [](const UpdateStagedFile& file) { return file.path == RuntimeMarkerFile; });
    return programs == 1 && UpdateFiles_IsReleaseTag(tag) && (!hasRuntime(staged) || hasMarker) && std::all_of(staged.begin(), staged.end(), isSound);
}

// ---- records on the disk
bool Installer::writeJournal(const std::string& tag, const Plan& plan) const {
    std::string text = std::string(Applying) + '\n' + tag + '\n';
    for (const PlanRecord& record : plan) text += record.path + '\t' + record.digest + '\t' + (record.existed ? '1' : '0') + '\n';
    const std::string sealed = Secret_Protect(text, JournalSeal);
    return !sealed.empty() && ops.writeText(journal, sealed);
}

static bool readRecord(std::string_view line, PlanRecord& record) {
    const std::size_t first = line.find('\t'), second = first == line.npos ? first : line.find('\t', first + 1);
    if (second == line.npos) return false;
    const std::string_view flag = line.substr(second + 1);
    record = {std::string(line.substr(0, first)), std::string(line.substr(first + 1, second - first - 1)), flag == "1"};
    return UpdateFiles_IsPlanPath(record.path) && record.digest.size() == 64 && (flag == "0" || flag == "1");
}

static bool readJournal(const std::vector<u8>& data, std::string& tag, Plan& plan) {
    const std::string sealed(data.begin(), data.end()), text = Secret_Unprotect(sealed, JournalSeal);
    const std::vector<std::string> lines = UpdateFiles_SplitLines(text);
    if (text == sealed || lines.size() < 2 || lines[0] != Applying || !UpdateFiles_IsReleaseTag(lines[1])) return false;
    tag = lines[1];
    PlanRecord record;
    for (std::size_t i = 2; i < lines.size(); ++i)
        if (readRecord(lines[i], record)) plan.push_back(record);
    return !plan.empty();
}

bool Installer::writeAppliedRecord(const std::string& tag, const Plan& plan) const {
    std::string text = tag + '\n';
    for (const PlanRecord& record : plan)
        if (ops.exists(UpdateFiles_OldName(targetOf(record)))) text += record.path + '\n';
    std::vector<u8> present;  // an interrupted install may already have written the record, and the disk may be full now
    const bool isThere = ops.read(applied, MostUpdateList, present) && std::equal(present.begin(), present.end(), text.begin(), text.end());
    return isThere || ops.writeText(applied, text);
}

// ---- the swap
bool Installer::clearOldCopies(const Plan& plan) const {  // must run before the journal is written: recovery treats every old copy as part of this install
    UpdateInstall_RemoveRollbackCopies(ops, program);
    return !ops.exists(applied) && std::all_of(plan.begin(), plan.end(), [&](const PlanRecord& r) { return remove(r, UpdateFiles_OldName(targetOf(r))); });
}

bool Installer::keepOld(const std::string& target) const {
    const std::string old = UpdateFiles_OldName(target), part = UpdateFiles_PartName(target);
    return ops.link(target, old) || (ops.copy(target, part) && ops.rename(part, old));
}

bool Installer::swapIn(const PlanRecord& record) const {
    const std::string target = targetOf(record), staged = UpdateFiles_StagedName(target);
    if (!record.existed) return ops.rename(staged, target);
    if (record.isFolder()) return ops.rename(target, UpdateFiles_OldName(target)) && ops.rename(staged, target);
    return keepOld(target) && ops.replace(staged, target);
}

// ---- undoing an install. Each function may find that an earlier attempt has already done a part of the work.
bool Installer::takeOut(const std::string& folder) const {  // in one step: a half-removed folder would look like a damaged one
    const std::string staged = UpdateFiles_StagedName(folder);
    return ops.removeTree(staged) && ops.rename(folder, staged);
}

bool Installer::putBackFolder(const PlanRecord& record) const {
    const std::string folder = targetOf(record), old = UpdateFiles_OldName(folder);
    const bool isThere = ops.exists(folder);
    if (!ops.exists(old)) return record.existed ? isThere : !isThere || !hasNewContent(record) || takeOut(folder);
    return (!isThere || (hasNewContent(record) && takeOut(folder))) && ops.rename(old, folder);
}

bool Installer::putBackFile(const PlanRecord& record) const {
    const std::string target = targetOf(record), old = UpdateFiles_OldName(target);
    const bool isThere = ops.exists(target);
    if (!ops.exists(old)) return record.existed ? isThere : !isThere || !hasNewContent(record) || ops.removeFile(target);
    if (!isThere) return ops.rename(old, target);
    if (ops.hasDigest(target, ops.digestOf(old))) return ops.removeFile(old);
    return hasNewContent(record) && ops.replace(old, target);  // a file with other content is not part of this install and is kept
}

bool Installer::putBack(const Plan& plan) const {
    bool isDone = true;
    for (auto record = plan.rbegin(); record != plan.rend(); ++record) isDone &= record->isFolder() ? putBackFolder(*record) : putBackFile(*record);
    return isDone;
}

UpdateResult UpdateInstall_Apply(UpdateFileOps& ops, const std::string& program, const UpdateStagedFiles& staged, const std::string& tag) {
    const Installer installer{ops, program};
    const auto giveUp = [&](UpdateResult result) {
        UpdateInstall_DiscardStagedFiles(ops, program, staged);
        return result;
    };
    if (ops.exists(installer.journal)) return UpdateResult::NotRestored;
    if (!isUnchanged(ops, program, staged, tag)) return giveUp(UpdateResult::StagedFileChanged);
    if (!ops.exists(program)) return UpdateResult::FileFailed;
    if (hasRuntime(staged) && UpdateInstall_IsRuntimeLinked(ops, program)) return giveUp(UpdateResult::FileFailed);

    Plan plan = planOf(staged);
    for (PlanRecord& record : plan) record.existed = ops.exists(installer.targetOf(record));
    if (!installer.clearOldCopies(plan) || !installer.writeJournal(tag, plan)) return giveUp(UpdateResult::FileFailed);

    const bool isSwapped = std::all_of(plan.begin(), plan.end(), [&](const PlanRecord& record) { return installer.swapIn(record); });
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

// ---- recovery at the next start
UpdateRecovery Installer::endInterrupted() const {
    std::vector<u8> text;
    std::string tag;
    Plan plan;
    if (!ops.read(journal, MostUpdateList, text)) return UpdateRecovery::Incomplete;  // the journal may be readable next time
    if (!readJournal(text, tag, plan)) {
        ops.removeFile(journal);
        return UpdateRecovery::Nothing;
    }
    if (isInstalled(plan)) return writeAppliedRecord(tag, plan) && ops.removeFile(journal) ? UpdateRecovery::Nothing : UpdateRecovery::Incomplete;
    return putBack(plan) && ops.removeFile(applied) && ops.removeFile(journal) ? UpdateRecovery::Undone : UpdateRecovery::Incomplete;
}

UpdateRecovery Installer::judgeAppliedRecord(std::string_view runningVersion) const {
    const std::vector<std::string> lines = ops.readLines(applied);
    const auto running = UpdateFiles_ParseBuildVersion(runningVersion);
    VersionParts installed;
    const bool isKnown = !lines.empty() && UpdateFiles_IsReleaseTag(lines[0]) && Version_Parse(lines[0], installed);
    if (isKnown && running && !running->isPreRelease && running->parts == installed) return UpdateRecovery::FirstStart;
    ops.removeFile(applied);
    return UpdateRecovery::RestoredByHand;
}

static void discardLeftovers(UpdateFileOps& ops, const std::string& program) {
    std::vector<std::string> paths = {UpdateFiles_ProgramFileName(ArchiveKind::Zip), std::string(RuntimeFolderEntry)};
    for (const std::string& line : ops.readLines(UpdateFiles_StagedListPath(program)))
        if (UpdateFiles_IsPlanPath(line)) paths.push_back(line);
    for (const std::string& record : {UpdateFiles_JournalPath(program), UpdateFiles_AppliedRecordPath(program), UpdateFiles_StagedListPath(program)})
        ops.removeFile(record + ".part");
    UpdateInstall_DiscardStaged(ops, program, paths);
}

UpdateRecovery UpdateInstall_Recover(UpdateFileOps& ops, const std::string& program, std::string_view runningVersion) {
    const Installer installer{ops, program};
    const UpdateRecovery outcome = ops.exists(installer.journal) ? installer.endInterrupted() : UpdateRecovery::Nothing;
    if (outcome == UpdateRecovery::Incomplete) return outcome;
    discardLeftovers(ops, program);
    if (outcome == UpdateRecovery::Nothing && ops.exists(installer.applied)) return installer.judgeAppliedRecord(runningVersion);
    return outcome;
}
