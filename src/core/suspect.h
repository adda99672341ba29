// Remembers which custom track and racer are in use, so that the next start can switch one of them off after a crash.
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
void Suspect_Accuse();                         // also called after a crash, so this function may only write a file
std::optional<Suspect> Suspect_TakeAccused();  // reads the file that `Suspect_Accuse` has written, and deletes it

// Answered in psx/console_space.cpp
bool Suspect_IsGamesMemory(std::uintptr_t address);  // true: a damaged pointer in the game's memory can have caused an access to `address`
