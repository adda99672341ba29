// The sections of a plan in the order in which they are read. Each has a file of its own and finds in the tables what those before it have left there.
#pragma once
#include "ap/contract/reader_tables.h"

void PlanSection_Frame(ReaderTables& tables);              // budgets and members
void PlanSection_Options(ReaderTables& tables);            // small sections that stand for themselves
void PlanSection_Members(ReaderTables& tables);            // nothing that has to be there is missing
void PlanSection_Settings(ReaderTables& tables);           // whole families of checks and items that are on or off
void PlanSection_Indexes(ReaderTables& tables);            // the records by their ids
void PlanSection_Requirements(ReaderTables& tables);       // what pads ask for
void PlanSection_Features(ReaderTables& tables);           // the abilities that the plan needs
void PlanSection_FixedRequirements(ReaderTables& tables);  // those that every plan has
void PlanSection_Packages(ReaderTables& tables);

void PlanSection_Pads(ReaderTables& tables);          // with their tracks, cups and arenas
void PlanSection_Encounters(ReaderTables& tables);    // boss races
void PlanSection_SharedChecks(ReaderTables& tables);  // laps, podium rungs, Quenna, global checks
void PlanSection_Checks(ReaderTables& tables);        // every check of the plan is one that the program knows, too
void PlanSection_Items(ReaderTables& tables);
void PlanSection_PadRules(ReaderTables& tables);  // of pads and racer locks
void PlanSection_Goal(ReaderTables& tables);
void PlanSection_GarageRules(ReaderTables& tables);  // of the bosses, who ask for what the goal does
