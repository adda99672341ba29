// Opponents drawn from everybody who can race, for players who want others than the usual seven.
#pragma once
#include "core/types.h"

struct ArchiveDirectory;

bool AiRoster_IsUsed();
void AiRoster_SeatOpponents(const ArchiveDirectory* archive, i32 firstSeat, i32 seatEnd);
void AiRoster_ForgetCup();  // the next race draws anew

struct RosterCandidate {
    i32 character, racer;  // racer: RacerEntry::mark, -1 none
};
i32 AiRoster_Next(u32& seed, i32 candidates);  // index of the one drawn
