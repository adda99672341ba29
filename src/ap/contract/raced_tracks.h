// Finds and completes the tracks of a plan for its races.
#pragma once
#include "ap/contract/reader_tables.h"

RacedTrack& AddRacedTrack(ReaderTables& tables, const std::string& trackId);  // returns the track's entry, creating it at first; the record was checked
bool HasFruitCheck(const ReaderTables& tables, const RacedTrack& track);      // true: ten Quenna on this track are a check of its own, also outside its pad

PlanCupLeg ResolveCupLeg(ReaderTables& tables, const std::string& trackId);
void RequireSameLegLength(RaceTables& races, bool isShort);  // refuses a leg whose length follows another rule than the legs before

const Json* PlannedCheck(const ReaderTables& tables, i64 location);  // the check as the plan lists it; null if the plan doesn't
// Seeds may number their checks in another way than the program. Returns false when the plan has another check or none at this location.
bool IsPlannedAs(const ReaderTables& tables, i64 location, const std::string& owner, const std::string& displayName);
