// Describes in words what the hubs' pads require, and what a check still lacks.
#pragma once
#include "core/types.h"
#include <array>
#include <string>
#include <string_view>

struct PlanPad;

// Names in texts of the multiworld, in the game's order of characters.
inline constexpr std::array<std::string_view, 16> RacerNames{"DAX",      "MALGRIM",     "THROK",     "MIRREN",    "GORVIN",     "GATORION",
                                                             "FROSTBIT", "MEWLA",       "DAPPERTON", "GRAND OGU", "LOONY LOPE", "SCALY SAL",
                                                             "TICKARD",  "PIP FLIPPER", "FAKE DAX",  "ZYROX"};

// "5 Trophies", "3 Any Relic", "2 Red Gems, DIFFERENT COLOURS". Families: bit for each of the fifteen base items.
std::string Requirement_NameSet(u32 families, i32 count, bool distinct);

enum class PadPrompt { None, HubKeys, Items, Racer, FirstRace, SecondStage, Install, Complete, Closed, Boss, VekFirst };
std::string ApTracker_FormatRequirement(const PlanPad& pad, PadPrompt prompt);  // "2 OF 3 Keys"

// What keeps the player from racing there: the first thing that is missing, for one of its modes or for the first.
PadPrompt ApTracker_WhatIsMissing(const PlanPad& pad, i32 mode);
std::string ApTracker_StageText(const PlanPad& pad);  // of the second stage; empty without one

std::string ApLogic_DescribeMissing(i64 location);  // "NEEDS 2 BOSS WINS"; empty when nothing is missing or nobody knows
