// Mods that are switched off, but not removed.
#pragma once
#include <string>
#include <string_view>
#include <vector>

enum class ModKind { Tracks, Racers };
bool ModsOff_Contains(ModKind kind, std::string_view name);
// false: the change was not saved
bool ModsOff_Set(ModKind kind, std::string_view name, bool off);

void ModsOff_SwitchOffAccused();  // call at the program's start: switches off the mod that is suspected of having ended the last run

class ModsOffList {  // names of the switched-off mods of one kind; their file is read on first use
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
