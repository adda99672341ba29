// Prepares the custom tracks of a seed for a race.
#pragma once
#include "core/types.h"
#include "tracks/runtime/level_pair.h"

struct PlanPackage;

bool SeedTrack_IsReady(i32 package);  // package: index in ContentPlan::packages
// Returns the level that the caller must load; -1: the track is not available. mode: TrackMode.
i32 SeedTrack_Seat(i32 package, i32 mode);
// Weapon crates of the track's main files; nullopt: the files can't be read.
std::optional<std::vector<WeaponCratePlace>> SeedTrack_ListWeaponCrates(const PlanPackage& track);

// The venue is Malgrim Vortex, an extra track whose files come with the program.
bool SeedTrack_IsVenueNeeded();
bool SeedTrack_IsVenueReady();
i32 SeedTrack_SeatVenue(i32 mode);

void SeedTrack_Leave();  // call before a race on one of the game's own tracks
