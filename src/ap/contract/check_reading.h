// The plan's list of checks. Each must be the one that the program has derived from the races; besides, it may carry what only the seed knows.
#pragma once
#include "ap/contract/reader_tables.h"

inline constexpr const char* WrongIdentity = "check identity or route ownership mismatch";

void AddShopChecks(ReaderTables& tables);
void RequireShopLast(const ReaderTables& tables, const Json& checks);
void ReadShopCheck(ReaderTables& tables, i64 location, const Json& check);

void ReadBoxOfCheck(ReaderTables& tables, i64 location, const Json& check);  // where an item box stands
void RequireSpotSetsUsed(const ReaderTables& tables);
void CheckPickupRules(const ReaderTables& tables);
void PlaceBoxes(ReaderTables& tables);  // on the pads; nothing that the seed says about boxes is left over
