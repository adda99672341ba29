// Works out from the seed's compiled logic which locations can be reached, and what is missing for the others.
#pragma once
#include "ap/contract/win_logic.h"
#include <functional>

struct LogicAnswers {
    std::vector<i32> missing;   // by index in `WinLogic::terms`; -1: the term holds; else index of the term that makes it fail
    std::vector<u8> reachable;  // by index in `WinLogic::checks`
};
struct LogicSource {
    const WinLogic& logic;
    std::function<i32(i64 item)> held;
    std::function<i32()> bossWins;
    bool startItemsCounted = false;  // true: `held` includes the items that the player starts with
    i32 selectedRacer = 0;           // RosterSlot; this racer counts as unlocked
    bool racersAreItems = false;
    enum class Boosts { Free, Shared, PerRacer } boosts = Boosts::Free;  // Free: boosts need no items; PerRacer: each racer has its own boost items
    const LogicAnswers* answers = nullptr;  // results of `ApLogic_AnswerAll` for the items that `held` counts; null: every term is evaluated anew
};
inline constexpr int MostLogicDepth = 82;

bool ApLogic_EvalNode(const LogicSource& source, i32 term, int depth = 0);
i32 ApLogic_FindBlockingNode(const LogicSource& source, i32 term, int depth = 0);  // -1: `term` holds; else index of the term that makes it fail
i32 ApLogic_CountItem(const LogicSource& source, i64 item);                        // includes items that the player starts with
// kind: RequirementKind; colour: a token's or Gem's colour, or a relic's tier. Returns -1 for an unknown kind
i32 ApLogic_CountByKind(const LogicSource& source, i32 kind, i32 colour);
bool ApLogic_CharacterRequirement(const LogicSource& source, i32 boosts, i32 racer);

// Evaluates every term, and finds out which checks can be reached. Passing the same `answers` again saves memory allocations.
void ApLogic_AnswerAll(const LogicSource& source, LogicAnswers& answers);
