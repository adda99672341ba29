// Starts jobs that generate seeds, list the tracks for a seed, or write files from which seeds can be generated elsewhere.
#pragma once
#include <string>
#include <vector>

struct SoloSeedRequest {
    std::string yaml = {}, preset = {};  // yaml: path of a file; preset: the preset's id if the file is a preset, otherwise empty
    std::string name = {};               // player's name; empty: the name in the file
    bool withOptions = false;            // uses the player's changes of the options (SoloOptions_Settings)
};
struct SoloSeedPlayer {
    std::string name = {}, yaml = {};
};

// All functions below return false if they can't begin. Any other failure is in the job's state.
bool SoloGenerate_Generate(const SoloSeedRequest& request);
bool SoloGenerate_ExportRoomYaml(const SoloSeedRequest& request);
bool SoloGenerate_StartPlayersJob(bool isExport, const std::vector<SoloSeedPlayer>& players, bool withOptions);  // for 2 to 4 players
bool SoloGenerate_ListTracks(const std::string& yaml);                                                           // lists the tracks that the seed may use
bool SoloGenerate_ExportReadyYaml();  // exports a YAML with installed tracks that have a public source
