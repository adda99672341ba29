// Makes seeds, and files that others can make seeds from.
#pragma once
#include <string>
#include <vector>

struct SoloSeedRequest {
    std::string yaml = {}, preset = {};  // preset: its name, when the file is one
    std::string name = {};               // of the player; empty: the file's own
    bool withOptions = false;            // with what the player has set in the menus
};
struct SoloSeedPlayer {
    std::string name = {}, yaml = {};
};

// False: nothing can begin now. A failure is told by the job's state.
bool SoloGenerate_Generate(const SoloSeedRequest& request);
bool SoloGenerate_ExportRoomYaml(const SoloSeedRequest& request);
bool SoloGenerate_StartPlayersJob(bool isExport, const std::vector<SoloSeedPlayer>& players, bool withOptions);  // 2 to 4
bool SoloGenerate_ListTracks(const std::string& yaml);                                                           // that the seed may use
bool SoloGenerate_ExportReadyYaml();                                                                             // with all tracks that anybody can have
