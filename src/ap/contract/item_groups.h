// Groups of items that a seed's requirements can count, for example all relics.
#pragma once
#include "ap/contract/plan_goal.h"
#include "ap/contract/plan_json.h"
#include "core/ids/item.h"

struct ItemGroup {
    i32 first, end;  // offsets in ids::Items; `end` is one past the last
};
inline constexpr ItemGroup Trophies{ids::Items::Trophy, ids::Items::SapphireRelic}, Relics{ids::Items::SapphireRelic, ids::Items::RedToken},
    Tokens{ids::Items::RedToken, ids::Items::RedGem}, Gems{ids::Items::RedGem, ids::Items::Key}, Keys{ids::Items::Key, ids::Items::Key + 1};
inline constexpr std::array SummedGroups{Relics, Tokens, Gems};

// The items of a group that a seed's requirements may count.
struct ItemSupply {
    Json items = Json::array();  // item ids, ascending
    u32 families = 0;            // one bit per item, from bit 0 (Trophy) to bit 14 (Key)
    i64 copies = 0;
};
ItemSupply ItemSupply_Of(const PlanGoal& goal, ItemGroup group);

inline i32 ReadItemFamily(const Json& item) {
    return ContentPlan_ReadExactInteger(item, ids::Items::Base, ids::Items::Base + PlanGoal::Families - 1) - static_cast<i32>(ids::Items::Base);
}
inline i32 ReadDemandedCount(const Json& predicate) { return ContentPlan_ReadExactInteger(predicate.at("count"), 1, INT32_MAX); }
