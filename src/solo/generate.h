// Starts jobs that generate seeds, list the tracks for a seed, or write files from which seeds can be generated elsewhere.
#pragma once
#include <string>
#include <vector>

struct SoloSeedRequest {
    std::string yaml = {}, preset = {};  // yaml: path of a file; preset: the preset's id if the file is a preset, otherwise empty
    std::string name = {};               // the player's name in the room; empty: the name in the YAML file
    bool withOptions = false;            // true: forced and changed options (SoloOptions_Settings) replace values of the YAML file
};
struct SoloSeedPlayer {
    std::string name = {}, yaml = {};
};

// All functions below return false if the job can't begin now. Solo_GetJobState shows any other failure.
bool SoloGenerate_Generate(const SoloSeedRequest& request);
bool SoloGenerate_ExportRoomYaml(const SoloSeedRequest& request);
// generates a seed for 2 to 4 players; isExport: only writes a YAML file from which the seed can be generated elsewhere
bool SoloGenerate_StartPlayersJob(bool isExport, const std::vector<SoloSeedPlayer>& players, bool withOptions);
// lists the tracks that a seed from this YAML file may use; once the job is done, Solo_GetTrackEntry returns them
bool SoloGenerate_ListTracks(const std::string& yaml);
bool SoloGenerate_ExportReadyYaml();  // exports a YAML for a room elsewhere, with all installed tracks that anybody can get
