// ap-config.txt in the program's folder: an older way to set a room and some settings, and switches for testers. The file is read once. Players may write their
// password into it, which must not appear in any log or report.
#pragma once
#include <string>
#include <vector>

struct ClientConfig {
    std::string address, slot, password;  // all empty without the file; otherwise `address` and `slot` default to a local test room
    std::string debugTrap;                // for testers: the trap that is armed when the player first drives, named as in trap_table.cpp; "all": every trap
    bool debugDemoCamera = false, devKeys = false;
    std::vector<std::string> shortcutRules;  // lines that begin with no known key; ApShortcut_ConfigLine reads them
};
const ClientConfig& ClientConfig_Get();
ClientConfig ClientConfig_Parse(const std::string& text);  // also changes `g_settings` for some lines, unless the player has a config.ini
