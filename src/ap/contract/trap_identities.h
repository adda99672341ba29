// Which effect the seed means by each trap item. Another version of the program may give an item another effect; such a trap does not fire.
#pragma once
#include "ap/contract/plan_json.h"
#include "core/ids/item.h"

struct TrapIdentities {
    bool present = false;                           // false: the seed doesn't say, and every trap may fire
    std::array<bool, ids::Trap::Count> isAgreed{};  // index: effect (ids::Trap); true: seed and program mean the same effect by the trap's item

    bool mayFire(int effect) const { return !present || isAgreed[static_cast<std::size_t>(effect)]; }
};
TrapIdentities TrapIdentities_Read(const Json& block);  // never refuses the seed: a wrong entry only stops its own trap, a wrong block all traps
