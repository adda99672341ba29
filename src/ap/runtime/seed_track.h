// Prepares the custom tracks of a seed for a race.
#pragma once
#include "core/types.h"
#include "tracks/runtime/level_pair.h"

struct PlanPackage;

bool SeedTrack_IsReady(i32 package);  // true if the track's files are installed and can be raced; package: index in ContentPlan::packages
// Puts the custom track in the place of one of the game's levels, and returns that level, which the caller must load next; -1: the track is not available.
// mode: TrackMode.
i32 SeedTrack_Seat(i32 package, i32 mode);
// The weapon crates in the track's main files, without those that the seed adds; nullopt: the files can't be loaded.
std::optional<std::vector<WeaponCratePlace>> SeedTrack_ListWeaponCrates(const PlanPackage& track);

// Functions for Malgrim Vortex, an extra track whose files come with the program. Their names call this track the venue.
bool SeedTrack_IsVenueNeeded();
bool SeedTrack_IsVenueReady();
i32 SeedTrack_SeatVenue(i32 mode);

void SeedTrack_Leave();  // removes the seed's last custom track; call before a race on one of the game's own tracks
