// Received items on their way into the game, and the items at the slot's locations.
#pragma once
#include "ap/session/ap_client.h"
#include "ap/session/ap_session.h"
#include "core/id_table.h"
#include <deque>

struct ItemQueue {
    std::deque<ReceivedItem> waiting;
    std::vector<ReceivedItem> taken;  // what the last ApSession_TakeReceivedItems has returned
    IdTable<ScoutedItem> scouted;
    bool scoutsArrived = false;
    i64 next = 0;               // index of the next expected item
    bool isIncomplete = false;  // an item is missing, and the room was asked for all items
    i64 reserves = 0;           // number of Reserve items that the slot has received

    void clear() { *this = {}; }
    void take(const std::vector<APClient::NetworkItem>& items);
    void takeScouted(const std::vector<APClient::NetworkItem>& items);

private:
    bool isNext(i64 index);  // false: an item is missing, and the room was asked for all items
};
