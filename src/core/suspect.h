// Remembers which custom track and which custom racer's model the game uses. If the game's memory turns out to be damaged, the program writes the track or
// racer into a file. The next start switches that mod off.
#pragma once
#include <cstdint>
#include <optional>
#include <string>

enum class SuspectKind { Track, Racer };
struct Suspect {
    SuspectKind kind;
    std::string name, id;  // name for the player; id in the list of mods
};
void Suspect_Set(const Suspect& suspect);  // if a track and a racer are set, the track is accused
void Suspect_Clear(SuspectKind kind);
void Suspect_Accuse();                         // only writes a file, since this is also called after a crash
std::optional<Suspect> Suspect_TakeAccused();  // reads the file that `Suspect_Accuse` has written, and deletes it

// Answered in psx/console_space.cpp
bool Suspect_IsGamesMemory(std::uintptr_t address);  // true: a damaged pointer in the game's memory can have caused an access to `address`
