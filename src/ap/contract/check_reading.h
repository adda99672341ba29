// Reads the checks for the Quenna Shop, item boxes and pickups from a seed's plan.
#pragma once
#include "ap/contract/reader_tables.h"

inline constexpr const char* WrongIdentity = "check identity or route ownership mismatch";

void AddShopChecks(ReaderTables& tables);
void RequireShopLast(const ReaderTables& tables, const Json& checks);
void ReadShopCheck(ReaderTables& tables, i64 location, const Json& check);

void ReadBoxOfCheck(ReaderTables& tables, i64 location, const Json& check);  // call for every check: reads an item box's place, refuses a place in other checks
void RequireSpotSetsUsed(const ReaderTables& tables);
void CheckPickupRules(const ReaderTables& tables);
void PlaceBoxes(ReaderTables& tables);  // stores the places of boxes in their PlanPad; refuses a seed with a missing place or unused data about boxes
