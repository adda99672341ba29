// The bank of Quenna fruit, and the shop that sells checks for this fruit. The room stores two values: the total of all fruit ever banked, which can only grow,
// and the bought shop slots with their prices. The fruit that remains can be spent. Two clients of one slot can bank and buy at the same moment: a client that
// finds the fruit already spent takes its purchase back before the check is sent. Fruit from other players is counted from the room's list of items, which is
// the same for every client, so that it isn't banked twice.
#pragma once
#include "ap/session/ap_session.h"
#include "ap/session/room_storage.h"
#include <algorithm>
#include <chrono>
#include <deque>
#include <map>

using ShopPrices = std::map<i64, i32>;  // by location

struct QuennaLedger {
    struct Purchase {
        i64 location = -1;
        i32 price = 0;
        bool isPending() const { return location >= 0; }
    };

    StoredRecord bank, shop;
    std::string identity;  // server, room and slot that the fruit belongs to
    i64 server = 0;        // the bank's value in the room
    i64 received = 0;      // fruit in the room's list of items
    i64 collected = 0;     // fruit that players of this slot have collected themselves
    i64 local = 0;         // fruit collected before the room has sent its total
    bool merged = false;   // the room's total has arrived, and `collected` includes `local`
    bool hasBank = false;
    i64 told = 0;               // total that was last sent; until the room confirms it, no other total is sent
    ShopPrices bought, prices;  // prices: of all slots that the seed's shops sell
    i64 spent = 0;              // total price of all purchases
    Purchase purchase;          // sent, but not answered yet
    std::deque<i64> undo;       // locations of purchases that must be taken back

    void bind(const RoomScope& scope, std::vector<RoomStorage::Value>& values);
    void clear();  // call when the room is another one than before
    void forget();

    i64 lifetime() const { return std::max(collected + received, server); }
    void watch();                                                         // call once a frame
    void learn() { collected = std::max(collected, server - received); }  // adds what other clients have collected
    void receive(const ReceivedItem& item);
    void restore(i64 total) { collected = std::max(collected, total); }  // adds what was collected in an earlier run
    void flush();
    void resendChecks();

private:
    enum class Answer { None, Bought, TooLate };
    bool isKnown() const { return bank.isKnown && shop.isKnown; }
    bool isOverspent() const { return isKnown() && lifetime() < spent; }
    i64 spentOn(const ShopPrices& slots) const;
    void setBought(ShopPrices now);
    std::chrono::steady_clock::time_point toldAt;  // time at which the room's total last grew
    bool takeBank(const nlohmann::json& value);
    bool takeBankReply(const nlohmann::json& value);
    bool takeShop(const nlohmann::json& value);
    bool takeShopReply(const nlohmann::json& value, const nlohmann::json& before);
    Answer judgePurchase(ShopPrices now, const nlohmann::json& before);
};
