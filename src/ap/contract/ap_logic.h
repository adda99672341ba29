// Answers from the seed's compiled logic. What is held comes in through callbacks.
#pragma once
#include "ap/contract/win_logic.h"
#include <functional>

struct LogicAnswers {  // in the order of `terms` and `checks`
    std::vector<u8> termHolds, reachable;
};
struct LogicSource {
    const WinLogic& logic;
    std::function<i32(i64 item)> held;
    std::function<i32()> bossWins;
    bool startItemsCounted = false;  // `held` has them already
    i32 selectedRacer = 0;           // RosterSlot; always unlocked
    bool racersAreItems = false;
    enum class Boosts { Free, Shared, PerRacer } boosts = Boosts::Free;  // which items bring them
    const LogicAnswers* answers = nullptr;                               // to all of it, when they are known: then nothing is worked out again
};
inline constexpr int MostLogicDepth = 82;

bool ApLogic_EvalNode(const LogicSource& source, i32 term, int depth = 0);
i32 ApLogic_FindBlockingNode(const LogicSource& source, i32 term, int depth = 0);  // the first that is missing; -1 when nothing is
i32 ApLogic_CountItem(const LogicSource& source, i64 item);                        // with those of the start
i32 ApLogic_CountByKind(const LogicSource& source, i32 kind, i32 colour);          // RequirementKind; -1 for another
bool ApLogic_CharacterRequirement(const LogicSource& source, i32 boosts, i32 racer);

// All locations together. The memory is kept from call to call.
void ApLogic_AnswerAll(const LogicSource& source, LogicAnswers& answers);
