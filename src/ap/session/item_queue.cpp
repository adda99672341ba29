#include "ap/session/item_queue.h"
#include "ap/session/session.h"
#include "core/ids/item.h"
#include "core/log.h"
#include <algorithm>
#include <utility>

// Queues the items if they continue the list of earlier ones. A list that starts again at index 0 is queued completely: only the game knows which items it has
// already applied.
void ItemQueue::take(const std::vector<APClient::NetworkItem>& items) {
    if (items.empty() || !isNext(items.front().index)) return;
    next = items.back().index + 1;
    for (const APClient::NetworkItem& item : items) {
        waiting.push_back({item.item, item.location, item.index, item.player, item.flags});
        g_session.quenna.receive(waiting.back());
        reserves += item.item == ids::Items::id(ids::Items::Reserve);
    }
    g_session.quenna.flush();
    ApLog_Print("[AP NET] received %zu item(s), indices %d..%d\n", items.size(), items.front().index, items.back().index);
}

bool ItemQueue::isNext(i64 index) {
    if (index == 0) waiting.clear(), isIncomplete = false, reserves = 0;
    if (index == 0 || (index == next && !isIncomplete)) return true;
    if (std::exchange(isIncomplete, true)) return false;
    ApLog_Print("[AP NET] received item %lld, but %lld comes next: asking for all of them\n", static_cast<long long>(index), static_cast<long long>(next));
    Session_Send("sync", [] { return g_session.line.client->Sync(); });
    g_session.checks.tellAll();  // if items were lost on the way here, checks may have been lost on the way to the room
    return false;
}

void ItemQueue::takeScouted(const std::vector<APClient::NetworkItem>& items) {
    for (const APClient::NetworkItem& item : items)
        if (ApSession_IsSlotLocation(item.location)) scouted.insert_or_assign(item.location, ScoutedItem{item.item, item.player, item.flags});
    scoutsArrived = true;
    ApLog_Print("[AP NET] scout info received for %zu locations\n", items.size());
}

std::span<const ReceivedItem> ApSession_TakeReceivedItems(int most) {
    std::deque<ReceivedItem>& waiting = g_session.items.waiting;
    std::vector<ReceivedItem>& taken = g_session.items.taken;
    const auto end = waiting.begin() + std::min<std::ptrdiff_t>(most, std::ssize(waiting));
    taken.assign(waiting.begin(), end);
    waiting.erase(waiting.begin(), end);
    return taken;
}

static std::optional<ItemNames> namesOf(i64 item, i32 owner, i32 player) {  // owner: slot whose game defines the item; player: slot whose name is returned
    const APClient* const client = g_session.line.client.get();
    if (!client) return {};
    return ItemNames{client->get_item_name(item, client->get_player_game(owner)), Session_PlayerName(*client, player)};
}

std::optional<ItemNames> ApSession_GetReceivedItemNames(i64 item, i32 sender) { return namesOf(item, ApSession_GetSlotNumber(), sender); }

bool ApSession_HasScoutInfo() { return g_session.items.scoutsArrived; }

const ScoutedItem* ApSession_GetScoutedItem(i64 location) {
    const auto found = g_session.items.scouted.find(location);
    return found == g_session.items.scouted.end() ? nullptr : &found->second;
}

std::optional<i64> ApAdapt_OwnScoutedItem(i64 location) {
    const ScoutedItem* const scouted = ApSession_GetScoutedItem(location);
    if (!scouted) return {};
    return scouted->player == ApSession_GetSlotNumber() ? scouted->item : 0;
}

std::optional<ItemNames> ApSession_GetScoutedItemNames(i64 location) {
    const ScoutedItem* const scouted = ApSession_GetScoutedItem(location);
    return scouted ? namesOf(scouted->item, scouted->player, scouted->player) : std::nullopt;
}
