// Puts an update in place. Its files are staged beside the ones that they will replace, then swapped in under a journal: whatever interrupts the
// swap, the next start finds the previous version or the new one. The previous files stay as ".old" until the new build has shown its main menu.
#pragma once
#include "updater/update_file_ops.h"
#include "updater/update_zip.h"

struct UpdateStagedFile {
    std::string path, digest;
};
using UpdateStagedFiles = std::vector<UpdateStagedFile>;

enum class UpdateRecovery {
    Nothing,
    FirstStart,      // of the build that the last install put in place
    RestoredByHand,  // the running build is another one than the last installed
    Undone,          // an interrupted install; the previous files are back
    Incomplete       // an interrupted install that could be neither finished nor undone; everything is left for the player
};

UpdateResult UpdateInstall_Stage(UpdateFileOps& ops, const std::string& program, const UpdateArchiveEntries& entries, UpdateStagedFiles& staged);
void UpdateInstall_DiscardStaged(UpdateFileOps& ops, const std::string& program, const std::vector<std::string>& paths);
void UpdateInstall_DiscardStagedFiles(UpdateFileOps& ops, const std::string& program, const UpdateStagedFiles& staged);
bool UpdateInstall_IsRuntimeLinked(UpdateFileOps& ops, const std::string& program);  // a link would lead the update elsewhere

UpdateResult UpdateInstall_Apply(UpdateFileOps& ops, const std::string& program, const UpdateStagedFiles& staged, const std::string& tag);
UpdateRecovery UpdateInstall_Recover(UpdateFileOps& ops, const std::string& program, std::string_view runningVersion);  // at start-up
void UpdateInstall_RemoveRollbackCopies(UpdateFileOps& ops, const std::string& program);
