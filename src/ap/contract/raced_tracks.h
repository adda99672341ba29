// The tracks that the races of a plan use, and which of their checks the plan lists.
#pragma once
#include "ap/contract/reader_tables.h"

// Adds the track to RaceTables at the first call. Call this after the track's record in the plan was checked.
RacedTrack& AddRacedTrack(ReaderTables& tables, const std::string& trackId);
bool HasFruitCheck(const ReaderTables& tables, const RacedTrack& track);  // true: the track has its own check for ten Quenna

PlanCupLeg ResolveCupLeg(ReaderTables& tables, const std::string& trackId);
void RequireSameLegLength(RaceTables& races, bool isShort);  // refuses a seed that shortens some cup legs but not others

const Json* PlannedCheck(const ReaderTables& tables, i64 location);  // null: the plan lists no check at this location
// True if the plan's check at this location has this owner or this name. The location alone isn't enough, since a seed may use that number for another check.
bool IsPlannedAs(const ReaderTables& tables, i64 location, const std::string& owner, const std::string& displayName);
