// The import of patches, from the list of patches to the installed tracks.
#pragma once
#include "tracks/import/import_folder.h"
#include "tracks/import/track_installer.h"

enum class ImportPhase { Patches, Dialog, Reading, Choosing, Installing, Done };

struct ImportChoice {
    bool isKept = false;
    std::string name;  // new name that the player has typed; empty: the track keeps the name that the scan found
};

struct PatchImport {
    ImportPhase phase = ImportPhase::Patches;
    std::string message;             // line for the player about the last step, for example why it failed
    std::vector<std::string> files;  // file names of the patches that the page lists
    // one for each of `files`; none: the states are not known, for example because a job is still computing them
    std::optional<std::vector<PatchState>> states;
    i32 progress = 0;  // in percent
    std::shared_ptr<ScanReport> report;
    std::vector<ImportChoice> choices;  // one for each candidate of the report

    std::string nameOf(std::size_t candidate) const;
};
const PatchImport& PatchImport_Poll();  // does the next step of the import; call once a frame while the page is open

void PatchImport_Rescan();  // reads the folder for patches again
void PatchImport_PickFile();
bool SoloImport_Start(const std::string& patchPath);  // begins to read a patch in the background; false: impossible now, for example during an installation
// empty: the dropped file was no patch
void PatchImport_TakeDropped(const std::string& patchPath);
void PatchImport_Toggle(std::size_t candidate);
void PatchImport_KeepAll();
void PatchImport_Rename(std::size_t candidate, std::string_view name);
void PatchImport_InstallSelected();
void PatchImport_Cancel();  // goes back to the list of patches; does nothing during an installation
