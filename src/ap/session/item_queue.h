// Received items that wait for the game, and what the room says about the items at the slot's locations.
#pragma once
#include "ap/session/ap_client.h"
#include "ap/session/ap_session.h"
#include "core/id_table.h"
#include <deque>

struct ItemQueue {
    std::deque<ReceivedItem> waiting;
    std::vector<ReceivedItem> taken;  // the items that the last `ApSession_TakeReceivedItems` returned; kept here, since the caller only gets a span
    IdTable<ScoutedItem> scouted;
    bool scoutsArrived = false;
    i64 next = 0;               // position in the room's list at which the next received item is expected
    bool isIncomplete = false;  // true: earlier items are missing, so later ones are ignored until the whole list has come
    i64 reserves = 0;           // number of Reserve items that the slot has received

    void clear() { *this = {}; }
    void take(const std::vector<APClient::NetworkItem>& items);
    void takeScouted(const std::vector<APClient::NetworkItem>& items);

private:
    bool isNext(i64 index);  // false: the item doesn't continue the list, so the room was asked for the whole list. Index 0 begins the list anew
};
