// ap-config.txt beside the program: the room of the first saved adventure, and switches for those who test. It is read once, before anything connects.
// The password in it is the player's own writing; no log and no report may hold it.
#pragma once
#include <string>
#include <vector>

struct ClientConfig {
    std::string address, slot, password;  // empty without the file
    std::string debugTrap;                // a trap to fire
    bool debugDemoCamera = false, devKeys = false;
    std::vector<std::string> shortcutRules;  // lines with a key of their own
};
const ClientConfig& ClientConfig_Get();
ClientConfig ClientConfig_Parse(const std::string& text);  // switches that are settings go there, unless the player has saved his own
