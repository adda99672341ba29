// The folder for patches, and the state of each patch there.
#pragma once
#include "tracks/import/import_record.h"

enum class PatchOutcome { New, Imported, PartlyImported, Failed };
struct PatchState {
    PatchOutcome outcome = PatchOutcome::New;
    // offered: how many tracks of the patch can be installed; installed: how many of these were ever installed, even if they were removed since
    i32 installed = 0, offered = 0;
    std::string failure = {};  // why a scan or an installation failed; the next successful installation clears this text
};

std::string XdeltaImport_Folder(const std::string& assets);
// Sorted names of at most 24 patches. Creates the folder if it's missing.
std::vector<std::string> XdeltaImport_ListImportFolder(const std::string& assets);
// For jobs, since this may read large files. The result is of no use if the job has to stop.
std::vector<PatchState> XdeltaImport_ComputePatchStates(const std::string& assets, const std::vector<std::string>& names);
PatchState PatchState_FromRecord(const ImportRecordEntry& entry);
