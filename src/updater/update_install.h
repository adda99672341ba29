// Installs an update, so that the next start can complete or undo an interrupted install.
#pragma once
#include "updater/update_file_ops.h"
#include "updater/update_zip.h"

struct UpdateStagedFile {
    std::string path, digest;
};
using UpdateStagedFiles = std::vector<UpdateStagedFile>;

enum class UpdateRecovery {
    Nothing,
    FirstStart,      // the new build has not reached its main menu yet
    RestoredByHand,  // the record of the last install doesn't name the running build
    Undone,          // an install was interrupted; the previous files were restored
    Incomplete       // an interrupted install could not be completely finished or undone
};

UpdateResult UpdateInstall_Stage(UpdateFileOps& ops, const std::string& program, const UpdateArchiveEntries& entries, UpdateStagedFiles& staged);
void UpdateInstall_DiscardStaged(UpdateFileOps& ops, const std::string& program, const std::vector<std::string>& paths);
void UpdateInstall_DiscardStagedFiles(UpdateFileOps& ops, const std::string& program, const UpdateStagedFiles& staged);
// true: the runtime's folder or its staged copy is a link, or can't be examined
bool UpdateInstall_IsRuntimeLinked(UpdateFileOps& ops, const std::string& program);

UpdateResult UpdateInstall_Apply(UpdateFileOps& ops, const std::string& program, const UpdateStagedFiles& staged, const std::string& tag);
// call at the start of the program: completes or undoes an interrupted install
UpdateRecovery UpdateInstall_Recover(UpdateFileOps& ops, const std::string& program, std::string_view runningVersion);
void UpdateInstall_RemoveRollbackCopies(UpdateFileOps& ops, const std::string& program);
