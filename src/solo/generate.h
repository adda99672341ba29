// Starts jobs of the generator for Play Solo seeds.
#pragma once
#include <string>
#include <vector>

struct SoloSeedRequest {
    std::string yaml = {}, preset = {};  // yaml: path of a file; preset: id of the preset, empty if the file is no preset
    std::string name = {};               // empty: the name in the YAML file
    bool withOptions = false;            // true: `SoloOptions_Settings` replace values of the YAML file
};
struct SoloSeedPlayer {
    std::string name = {}, yaml = {};
};

// If a function below returns false, nothing was started. After true, `Solo_GetJobState` shows whether the job has failed.
bool SoloGenerate_Generate(const SoloSeedRequest& request);
bool SoloGenerate_ExportRoomYaml(const SoloSeedRequest& request);
// For 2 to 4 players. isExport: only writes a YAML file.
bool SoloGenerate_StartPlayersJob(bool isExport, const std::vector<SoloSeedPlayer>& players, bool withOptions);
// `Solo_GetTrackEntry` returns the tracks once the job is done.
bool SoloGenerate_ListTracks(const std::string& yaml);
bool SoloGenerate_ExportReadyYaml();  // writes a YAML file with installed tracks that are publicly available
