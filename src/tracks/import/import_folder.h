// The folder for patches, <assets>/tracks/import/, and what became of each patch in it.
#pragma once
#include "tracks/import/import_record.h"

enum class PatchOutcome { New, Imported, PartlyImported, Failed };
struct PatchState {
    PatchOutcome outcome = PatchOutcome::New;
    i32 installed = 0, offered = 0;  // tracks
    std::string failure = {};        // the last one, also of a patch that is partly imported
};

std::string XdeltaImport_Folder(const std::string& assets);
std::vector<std::string> XdeltaImport_ListImportFolder(const std::string& assets);  // makes the folder when it is missing
// A job's work: large files are read.
std::vector<PatchState> XdeltaImport_ComputePatchStates(const std::string& assets, const std::vector<std::string>& names);
PatchState PatchState_FromRecord(const ImportRecordEntry& entry);
