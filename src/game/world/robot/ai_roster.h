// If the option for the opponents asks for that, draws those of an arcade race from all unlocked racers, with or without custom ones.
#pragma once
#include "core/types.h"

struct ArchiveDirectory;

bool AiRoster_IsUsed();
void AiRoster_SeatOpponents(const ArchiveDirectory* archive, i32 firstSeat, i32 seatEnd);
void AiRoster_ForgetCup();  // the next race draws new opponents

struct RosterCandidate {
    i32 character, racer;  // racer: RacerEntry::mark, -1 none
};
i32 AiRoster_Next(u32& seed, i32 candidates);  // index of the drawn candidate
