// The folder for patches, <assets>/tracks/import/, and the state of each patch in it.
#pragma once
#include "tracks/import/import_record.h"

enum class PatchOutcome { New, Imported, PartlyImported, Failed };
struct PatchState {
    PatchOutcome outcome = PatchOutcome::New;
    // installed: number of tracks that were ever installed, even if they were removed since; offered: number of tracks that can be installed
    i32 installed = 0, offered = 0;
    std::string failure = {};  // why the last attempt failed; otherwise empty
};

std::string XdeltaImport_Folder(const std::string& assets);
// Sorted names of the patches in the folder, at most 24. Creates the folder if it's missing.
std::vector<std::string> XdeltaImport_ListImportFolder(const std::string& assets);
// Only for jobs, since this function reads large files. Returns a state for each name; empty if the job has to stop.
std::vector<PatchState> XdeltaImport_ComputePatchStates(const std::string& assets, const std::vector<std::string>& names);
PatchState PatchState_FromRecord(const ImportRecordEntry& entry);
