// For the option "Opponent Roster": chooses the opponents of an arcade race at random from the unlocked racers, with or without custom ones.
#pragma once
#include "core/types.h"

struct ArchiveDirectory;

bool AiRoster_IsUsed();
void AiRoster_SeatOpponents(const ArchiveDirectory* archive, i32 firstSeat, i32 seatEnd);
void AiRoster_ForgetCup();  // a cup keeps its opponents; after this call its next race has new ones

struct RosterCandidate {
    i32 character, racer;  // racer: RacerEntry::mark of a custom racer, -1 for the character itself
};
i32 AiRoster_Next(u32& seed, i32 candidates);  // index of a candidate, chosen at random; changes `seed`
