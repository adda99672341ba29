/*
 * Settles which client of the slot may use an item. `ApSession_ClaimItem` notes the wish and is
 * asked again until the answer is known, `write` appends the wishes to the room's list, and
 * `takeReply` reads the winners from it.
 */
#include "ap/session/item_claims.h"
#include "ap/session/ap_session.h"
#include "ap/session/session.h"
#include <nlohmann/json.hpp>

using json = nlohmann::json;

void ItemClaims::bind(const RoomScope& scope) {
    key = "vek_item_claims_v1:" + scope.suffix();
    told.clear();
    inFlight = false;  // who was not answered asks again, and still is the first
}

void ItemClaims::write() {
    if (wanted.empty() || inFlight) return;
    json entries = json::array();
    for (const auto& [item, number] : wanted) entries.push_back(json::array({item, number}));
    inFlight = Storage_Write("item_claims", key, json::array(), true, "add", std::move(entries));
}

bool ItemClaims::takeReply(const std::string& from, const json& value) {
    if (from != key) return false;
    inFlight = false;
    for (const json& entry : value) {
        if (!entry.is_array() || entry.size() != 2 || !entry[0].is_number_integer()) continue;
        const auto asked = wanted.find(entry[0].get<i64>());
        if (asked == wanted.end()) continue;
        // The first entry of an item decides, since erasing the wish makes later ones be skipped.
        // With [7,41] before [7,90], the client that chose 90 is told false.
        told[asked->first] = entry[1] == asked->second;
        wanted.erase(asked);
    }
    return true;
}

ItemClaim ApSession_ClaimItem(i64 item, i64 number) {
    ItemClaims& own = g_session.claims;
    const auto found = own.told.find(item);
    if (found != own.told.end()) return found->second ? ItemClaim::Ours : ItemClaim::Others;
    // While waiting, `emplace` keeps the first number, and a different one in a later call is
    // ignored.
    own.wanted.emplace(item, number);
    return ItemClaim::Waiting;
}
