// The sections of a plan in the order in which they are read. A section may use what earlier ones have left in the tables.
#pragma once
#include "ap/contract/reader_tables.h"

void PlanSection_Frame(ReaderTables& tables);              // refuses a plan that is too large or has unknown members
void PlanSection_Options(ReaderTables& tables);            // pad menus, the Quenna Shop, and whether the VEK Challenge comes first
void PlanSection_Members(ReaderTables& tables);            // refuses a plan that lacks members or has an unknown version
void PlanSection_Settings(ReaderTables& tables);           // extra checks, item packs, racers, boosts and stats, item boxes, bosses
void PlanSection_Indexes(ReaderTables& tables);            // indexes packages, tracks, entries, pads and requirements by id
void PlanSection_Requirements(ReaderTables& tables);       // sorts the requirements of the pads by their kinds
void PlanSection_Features(ReaderTables& tables);           // checks the plan's list of the features that a program needs to play it
void PlanSection_FixedRequirements(ReaderTables& tables);  // requirements that every plan has: "free", and one to four Keys
void PlanSection_Packages(ReaderTables& tables);

void PlanSection_Pads(ReaderTables& tables);          // pads with their tracks, cups and arenas, and tracks without a pad of their own
void PlanSection_Encounters(ReaderTables& tables);    // boss races and cups against bosses
void PlanSection_SharedChecks(ReaderTables& tables);  // checks that several races on a track share: laps, podium, ten Quenna
void PlanSection_Checks(ReaderTables& tables);        // compares the plan's checks with those that the program has derived
void PlanSection_Items(ReaderTables& tables);
void PlanSection_PadRules(ReaderTables& tables);  // reads what the pads require, and checks which pads are locked to one racer
void PlanSection_Goal(ReaderTables& tables);
void PlanSection_GarageRules(ReaderTables& tables);  // requirements of the bosses' garages and of Zyrox's races
