// What a stranger has made and the game uses now: a track, or a racer's model. When the game's memory proves to be damaged the program ends and
// accuses it; the next start switches it off, so that nobody loses his game to the same file twice.
#pragma once
#include <cstdint>
#include <optional>
#include <string>

enum class SuspectKind { Track, Racer };
struct Suspect {
    SuspectKind kind;
    std::string name, id;  // as the player knows it, and as the list of mods does
};
void Suspect_Set(const Suspect& suspect);  // a track goes before a racer
void Suspect_Clear(SuspectKind kind);
void Suspect_Accuse();  // also after a fault: then it may only write
std::optional<Suspect> Suspect_TakeAccused();

// Answered in psx/console_space.cpp
bool Suspect_IsGamesMemory(std::uintptr_t address);  // defined by the console's memory: whoever touches it there was led by the game's data
