// The tracks of a plan as its races find them.
#pragma once
#include "ap/contract/reader_tables.h"

RacedTrack& AddRacedTrack(ReaderTables& tables, const std::string& trackId);  // or the one that is there; its record was checked
bool HasFruitCheck(const ReaderTables& tables, const RacedTrack& track);      // a check of its own for ten Quenna, in races besides those of its pad

PlanCupLeg ResolveCupLeg(ReaderTables& tables, const std::string& trackId);
void RequireSameLegLength(RaceTables& races, bool isShort);  // as in all legs before

const Json* PlannedCheck(const ReaderTables& tables, i64 location);  // as the plan lists it; null when it does not
// Seeds may number their checks otherwise than we do. False when another check than this one has the number.
bool IsPlannedAs(const ReaderTables& tables, i64 location, const std::string& owner, const std::string& displayName);
