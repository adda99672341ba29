// The track or racer's model by a stranger that the game uses now. If the game's memory turns out to be damaged, the program ends and notes this as the cause.
// The next start switches it off, so that no player loses two games to the same file.
#pragma once
#include <cstdint>
#include <optional>
#include <string>

enum class SuspectKind { Track, Racer };
struct Suspect {
    SuspectKind kind;
    std::string name, id;  // for the player, and in the list of mods
};
void Suspect_Set(const Suspect& suspect);  // a track counts before a racer
void Suspect_Clear(SuspectKind kind);
void Suspect_Accuse();  // also called after a crash, so it only writes a file
std::optional<Suspect> Suspect_TakeAccused();

// Answered in psx/console_space.cpp
bool Suspect_IsGamesMemory(std::uintptr_t address);  // defined by the console's memory; true: the game's data led to a fault at this address
