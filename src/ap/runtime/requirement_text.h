// Describes what pads and checks still require.
#pragma once
#include "core/types.h"
#include <array>
#include <string>
#include <string_view>

struct PlanPad;

// Names of the characters, by CharacterId.
inline constexpr std::array<std::string_view, 16> RacerNames{"DAX",      "MALGRIM",     "THROK",     "MIRREN",    "GORVIN",     "GATORION",
                                                             "FROSTBIT", "MEWLA",       "DAPPERTON", "GRAND OGU", "LOONY LOPE", "SCALY SAL",
                                                             "TICKARD",  "PIP FLIPPER", "FAKE DAX",  "ZYROX"};

// For example "3 Any Relic". `families`: a bit for each kind of item, from bit 0 Trophy to bit 14 Key.
std::string Requirement_NameSet(u32 families, i32 count, bool distinct);

enum class PadPrompt { None, HubKeys, Items, Racer, FirstRace, SecondStage, Install, Complete, Closed, Boss, VekFirst };
// For example "2 OF 3 Keys" or "WIN TROPHY RACE FIRST".
std::string ApTracker_FormatRequirement(const PlanPad& pad, PadPrompt prompt);

// The first missing requirement; None: the race is open. `mode`: TrackMode.
PadPrompt ApTracker_WhatIsMissing(const PlanPad& pad, i32 mode);
std::string ApTracker_StageText(const PlanPad& pad);  // for example "Stage 2: 1/3 Trophies"; empty if there is no second stage, or if it requires no items

std::string ApLogic_DescribeMissing(i64 location);  // for example "NEEDS 2 BOSS WINS"; empty if nothing is missing, or the logic is unknown
