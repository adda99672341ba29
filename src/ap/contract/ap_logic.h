// Answers from the seed's compiled logic. What is held comes in through callbacks.
#pragma once
#include "ap/contract/win_logic.h"
#include <functional>

struct LogicSource {
    const WinLogic& logic;
    std::function<i32(i64 item)> held;
    std::function<i32()> bossWins;
    bool startItemsCounted = false;  // `held` has them already
    i32 selectedRacer = 0;           // RosterSlot; always unlocked
    bool racersAreItems = false;
    enum class Boosts { Free, Shared, PerRacer } boosts = Boosts::Free;  // which items bring them
};
inline constexpr int MostLogicDepth = 82;

bool ApLogic_EvalNode(const LogicSource& source, i32 term, int depth = 0);
i32 ApLogic_FindBlockingNode(const LogicSource& source, i32 term, int depth = 0);  // the first that is missing; -1 when nothing is
i32 ApLogic_CountItem(const LogicSource& source, i64 item);                        // with those of the start
i32 ApLogic_CountByKind(const LogicSource& source, i32 kind, i32 colour);          // RequirementKind; -1 for another
bool ApLogic_CharacterRequirement(const LogicSource& source, i32 boosts, i32 racer);

// All locations at once, in the order of `checks`. The memory is kept from call to call.
struct LogicAnswers {
    std::vector<u8> termHolds, reachable;
};
void ApLogic_AnswerAll(const LogicSource& source, LogicAnswers& answers);
