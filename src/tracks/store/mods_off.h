// Mods that the player switched off without removing them: one name a line.
#pragma once
#include <string>
#include <string_view>
#include <vector>

enum class ModKind { Tracks, Racers };
bool ModsOff_Contains(ModKind kind, std::string_view name);
bool ModsOff_Set(ModKind kind, std::string_view name, bool off);  // true when the file holds the list

void ModsOff_SwitchOffAccused();  // at the start: what ended the game the last time. The player reads its name

class ModsOffList {  // one of the two; read when it is first asked
public:
    explicit ModsOffList(std::string path) : m_path(std::move(path)) {}
    bool contains(std::string_view name);
    bool set(std::string_view name, bool off);

private:
    void load();
    std::string m_path;
    std::vector<std::string> m_names;
    bool m_isLoaded = false;
};
