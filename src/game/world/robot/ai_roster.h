// For the option "Opponent Roster": chooses the opponents of an arcade race at random.
#pragma once
#include "core/types.h"

struct ArchiveDirectory;

bool AiRoster_IsUsed();
void AiRoster_SeatOpponents(const ArchiveDirectory* archive, i32 firstSeat, i32 seatEnd);
void AiRoster_ForgetCup();  // the next race of the cup has new opponents

struct RosterCandidate {
    i32 character, racer;  // racer: RacerEntry::mark of a custom racer, -1: the character itself
};
i32 AiRoster_Next(u32& seed, i32 candidates);  // index of a candidate, chosen at random; changes `seed`
