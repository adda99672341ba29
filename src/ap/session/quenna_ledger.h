// The Quenna bank and shop. The bank is the total of all fruit ever banked, and only grows ("max"); what was bought is a second value, and what
// can be spent is the difference. So two clients of one slot can bank and buy at the same moment: who finds that the other has spent the fruit
// first takes his own purchase back before its check was sent.
// Fruit that other players send is never added to the total: it is counted in the room's list of items, which is the same for every client of the
// slot. So no end of a program, no broken line and no second client can lose or double it.
#pragma once
#include "ap/session/ap_session.h"
#include "ap/session/room_storage.h"
#include <algorithm>
#include <chrono>
#include <deque>
#include <map>

using ShopPrices = std::map<i64, i32>;                                   // by location
bool ShopRecord_Parse(const nlohmann::json& value, ShopPrices& bought);  // false: no record of ours

struct QuennaLedger {
    struct Purchase {
        i64 location = -1;
        i32 price = 0;
        bool isPending() const { return location >= 0; }
    };

    StoredRecord bank, shop;
    std::string identity;       // whose fruit it is: room and server
    i64 server = 0;             // the bank as the room knows it
    i64 received = 0;           // what the items of the room's list come to
    i64 collected = 0;          // the rest of the bank
    i64 local = 0;              // collected before the room has told its total
    bool merged = false;        // it has
    bool hasBank = false;       // the seed
    i64 told = 0;               // to the room, which has not answered while it knows less
    ShopPrices bought, prices;  // prices: of the seed
    i64 spent = 0;              // on what was bought
    Purchase purchase;          // sent, not answered
    std::deque<i64> undo;       // purchases that have to be taken back

    std::vector<std::string> bind(const RoomScope& scope);  // the keys, when the seed has a bank
    void clear();                                           // another room
    void forget();
    bool take(const std::string& key, const nlohmann::json& value);  // false: none of these
    bool takeReply(const std::string& key, const nlohmann::json& value, const nlohmann::json& before);

    i64 lifetime() const { return std::max(collected + received, server); }
    void watch();                                                         // once a frame
    void learn() { collected = std::max(collected, server - received); }  // what other clients have collected
    void receive(const ReceivedItem& item);
    void restore(i64 total) { collected = std::max(collected, total); }  // what was collected in an earlier run
    void flush();
    void resendChecks();

private:
    enum class Answer { None, Bought, TooLate };
    bool isKnown() const { return bank.isKnown() && shop.isKnown(); }
    bool isOverspent() const { return isKnown() && lifetime() < spent; }
    i64 spentOn(const ShopPrices& slots) const;
    void setBought(ShopPrices now);
    std::chrono::steady_clock::time_point toldAt;  // when another client's total came
    void takeBank(const nlohmann::json& value);
    void takeBankReply(const nlohmann::json& value);
    Answer judgePurchase(const nlohmann::json& value, const nlohmann::json& before);
    void takeShopReply(const nlohmann::json& value, const nlohmann::json& before);
};
