// ap-config.txt: an older file with the room, some settings, and switches for testers.
#pragma once
#include <string>
#include <vector>

struct ClientConfig {
    std::string address, slot, password;  // `password` must not appear in a log or report; all three are empty without the file
    std::string debugTrap;                // for testers: name of the trap to arm; "all": every trap
    bool debugDemoCamera = false, devKeys = false;
    std::vector<std::string> shortcutRules;  // lines that begin with no known key; `ApShortcut_ConfigLine` reads them
};
const ClientConfig& ClientConfig_Get();
ClientConfig ClientConfig_Parse(const std::string& text);  // also changes `g_settings`, unless the player has a config.ini
