// The Quenna bank and shop. The bank is the total of all fruit ever banked, and only grows ("max"); what was bought is a second value, and what
// can be spent is the difference. So two clients of one slot can bank and buy at the same moment: who finds that the other has spent the fruit
// first takes his own purchase back before its check was sent.
#pragma once
#include "ap/session/room_storage.h"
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
    std::string identity;  // whose fruit it is: room and server
    i64 server = 0;        // the bank as the room knows it
    i64 lifetime = 0;      // as we know it
    i64 local = 0;         // banked before the room has told its total
    bool merged = false;   // it has
    bool bankInFlight = false;
    ShopPrices bought, prices;  // prices: of the seed
    Purchase purchase;          // sent, not answered
    std::deque<i64> undo;       // purchases that have to be taken back

    std::vector<std::string> bind(const RoomScope& scope);  // the keys, when the seed has a bank
    void clear();                                           // another room
    void forget();
    bool take(const std::string& key, const nlohmann::json& value);  // false: none of these
    bool takeReply(const std::string& key, const nlohmann::json& value, const nlohmann::json& before);

    i64 spentOn(const ShopPrices& slots) const;
    void flush();
    void resendChecks();

private:
    enum class Answer { None, Bought, TooLate };
    bool isKnown() const { return bank.isKnown() && shop.isKnown(); }
    bool isOverspent() const { return isKnown() && lifetime < spentOn(bought); }
    void takeBank(const nlohmann::json& value);
    void takeBankReply(const nlohmann::json& value);
    Answer judgePurchase(const nlohmann::json& value, const nlohmann::json& before);
    void takeShopReply(const nlohmann::json& value, const nlohmann::json& before);
};
