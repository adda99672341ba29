// The sections of a plan in the order in which they are read. A section may use what earlier ones have left in the tables.
#pragma once
#include "ap/contract/reader_tables.h"

void PlanSection_Frame(ReaderTables& tables);              // refuses a plan that is too large or has unknown members
void PlanSection_Options(ReaderTables& tables);            // small sections that need nothing from other sections
void PlanSection_Members(ReaderTables& tables);            // refuses a plan that lacks members or has an unknown version
void PlanSection_Settings(ReaderTables& tables);           // families of checks and items that can be on or off
void PlanSection_Indexes(ReaderTables& tables);            // indexes of the records by id
void PlanSection_Requirements(ReaderTables& tables);       // sorts the requirements of the pads by their kinds
void PlanSection_Features(ReaderTables& tables);           // the plan must list exactly the features that its sections use
void PlanSection_FixedRequirements(ReaderTables& tables);  // requirements that every plan has: "free", and one to four Keys
void PlanSection_Packages(ReaderTables& tables);

void PlanSection_Pads(ReaderTables& tables);          // pads with their tracks, cups and arenas
void PlanSection_Encounters(ReaderTables& tables);    // boss races
void PlanSection_SharedChecks(ReaderTables& tables);  // laps, podium rungs, Quenna
void PlanSection_Checks(ReaderTables& tables);        // compares the plan's checks with those that the program has derived
void PlanSection_Items(ReaderTables& tables);
void PlanSection_PadRules(ReaderTables& tables);  // checks the requirements of the pads, and their racer locks
void PlanSection_Goal(ReaderTables& tables);
void PlanSection_GarageRules(ReaderTables& tables);  // requirements of the bosses' garages and of Zyrox's races
