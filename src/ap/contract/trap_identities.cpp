/*
 * Decides which traps may fire, by comparing the seed's table of item numbers and effect keys with
 * this program's own. The block as a whole is checked first, and a fault there leaves no trap
 * agreed. After that each entry is judged alone, so one refused entry doesn't affect the others.
 */
#include "ap/contract/trap_identities.h"

#include "ap/contract/plan_texts.h"
#include "core/log.h"

#include <algorithm>

namespace Trap = ids::Trap;

// A key's position is its effect number in ids::Trap, so the order here must follow that list.
static constexpr std::array<std::string_view, Trap::Count> EffectKeys{
    "icy",         "lowgrav",    "usf",       "boost",          "fp",          "quenna",         "flatten",        "reroll",
    "use",         "empty",      "weakened",  "blocker",        "wireframe",   "nitro",          "reverse",        "potion",
    "upside",      "mirror",     "warpball",  "democam",        "clocked_out", "reverse_camera", "always_jumping", "no_drifting",
    "rival_surge", "mud_season", "limp_mode", "stuck_steering", "quenna_leak"};

static int effectOfItem(i64 item) {  // ids::Trap; -1: the item is no trap
    for (int effect = 0; effect < Trap::Count; ++effect)
        if (Trap::item(effect) == item) return effect;
    return -1;
}

static const char* refusalOf(const std::string& item, const Json& key, int& effect) {  // why the trap must not fire; null: the trap may fire
    i32 number = 0;
    if (!ContentPlan_ParsePositiveDecimal(item, number) || !key.is_string()) return "malformed entry";
    effect = effectOfItem(number);
    if (effect < 0) return "item id is not a trap in this build";
    // A known key isn't enough, as it must also stand at the item's own effect number: "lowgrav"
    // is at position 1, so it is refused for an item whose effect is 0.
    const auto known = std::find(EffectKeys.begin(), EffectKeys.end(), key.get_ref<const std::string&>());
    if (known == EffectKeys.end()) return "effect key unknown to this build";
    return known - EffectKeys.begin() == effect ? nullptr : "this build has a different effect for the item";
}

static void checkBlock(const Json& block) {
    ContentPlan_Require(block.is_object(), "block is not an object");
    ContentPlan_Require(block.contains("version") && block["version"] == 1, "version is missing or not 1");
    ContentPlan_Require(block.contains("items") && block["items"].is_object(), "items is missing or not an object");
}

TrapIdentities TrapIdentities_Read(const Json& block) {
    TrapIdentities traps;
    // Set before the checks, so a refused block still counts as present.
    traps.present = true;
    std::string error;
    // The Refusal is caught here, so a faulty block costs the seed its traps but doesn't stop the
    // reading. A text in `error` is the sign of failure.
    Refusal_Catch(&error, [&block] {
        checkBlock(block);
        return true;
    });
    if (!error.empty()) {
        ApLog_Print("[AP CFG] trap_identities refused (%s): no trap will fire this seed\n", error.c_str());
        return traps;
    }
    int agreed = 0, refused = 0;
    for (const auto& [item, key] : block["items"].items()) {
        int effect = -1;
        const char* reason = refusalOf(item, key, effect);
        if (reason) {
            // A key that isn't a string is one of the reasons for refusal, and `get` would throw
            // on it, so it is logged as JSON text.
            const std::string text = key.is_string() ? key.get<std::string>() : key.dump();
            ApLog_Print("[AP CFG] trap_identities: refused item %.24s -> %.40s (%s); that trap will not fire\n", item.c_str(), text.c_str(), reason);
            ++refused;
            continue;
        }
        traps.isAgreed[static_cast<std::size_t>(effect)] = true;
        ++agreed;
    }
    ApLog_Print("[AP CFG] trap_identities v%d: %d trap(s) agreed, %d refused\n", 1, agreed, refused);
    return traps;
}
