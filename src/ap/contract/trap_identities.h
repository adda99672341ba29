// Which effects a seed means by its trap items. A trap doesn't fire if this program gives its item another effect.
#pragma once
#include "ap/contract/plan_json.h"
#include "core/ids/item.h"

struct TrapIdentities {
    bool present = false;                           // false: the seed doesn't say, and every trap may fire
    std::array<bool, ids::Trap::Count> isAgreed{};  // by ids::Trap; true: seed and program mean the same effect

    bool mayFire(int effect) const { return !present || isAgreed[static_cast<std::size_t>(effect)]; }
};
TrapIdentities TrapIdentities_Read(const Json& block);  // never refuses the seed: a wrong entry only stops its own trap, a wrong block all traps
