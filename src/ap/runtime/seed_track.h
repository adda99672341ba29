// The custom tracks of a seed on their way into a race.
#pragma once
#include "core/types.h"
#include "tracks/runtime/level_pair.h"

struct PlanPackage;

bool SeedTrack_IsReady(i32 package);  // its files are here and can be raced
i32 SeedTrack_Seat(i32 package,
                   i32 mode);  // TrackMode; puts the track in the place of a level, which is to be loaded next, and answers that. -1: it can't be had
std::optional<std::vector<WeaponCratePlace>> SeedTrack_ListWeaponCrates(const PlanPackage& track);  // of its races against others

// The same for Malgrim Vortex, the extra venue whose files come with the program.
bool SeedTrack_IsVenueNeeded();
bool SeedTrack_IsVenueReady();
i32 SeedTrack_SeatVenue(i32 mode);

void SeedTrack_Leave();  // the next race is on a track of the game
