// Which effect the seed means by each trap item. A program of another age may know the item by another effect; such a trap does not fire.
#pragma once
#include "ap/contract/plan_json.h"
#include "core/ids/item.h"

struct TrapIdentities {
    bool present = false;                           // without it every trap has this program's own effect
    std::array<bool, ids::Trap::Count> isAgreed{};  // by effect

    bool mayFire(int effect) const { return !present || isAgreed[static_cast<std::size_t>(effect)]; }
};
TrapIdentities TrapIdentities_Read(const Json& block);  // never refuses the seed
