// The bank of Quenna fruit, and the shop that sells checks for this fruit. The room stores the total of all fruit ever banked, and the bought shop slots. If
// two clients of the slot spend the same fruit, the second one takes its purchase back. Any player of the room can write both values, so each client sends only
// the checks of its own purchases.
#pragma once
#include "ap/session/ap_session.h"
#include "ap/session/room_storage.h"
#include <algorithm>
#include <chrono>
#include <deque>
#include <map>
#include <optional>
#include <set>

struct QuennaLedger {
    struct Purchase {
        i64 location = -1;
        i32 price = 0;
        bool isPending() const { return location >= 0; }
    };

    StoredRecord bank, shop;
    std::string identity;  // server, room and slot that the fruit belongs to
    i64 server = 0;        // total of all fruit ever banked, as the room stores it
    i64 received = 0;      // fruit that this slot has received as items; stays 0 without a bank
    i64 collected = 0;     // fruit that all clients of the slot together have collected themselves; fruit from items is in `received`
    i64 local = 0;         // fruit collected here before the room has sent its total; added to `collected` then
    bool merged = false;   // true: the room's total has arrived, so newly collected fruit goes to `collected`, not to `local`
    bool hasBank = false;
    i64 told = 0;               // total that was last sent; until the room confirms it, no other total is sent
    std::map<i64, i32> prices;  // location to price
    std::set<i64> bought;       // locations of the purchases in the room's record
    std::set<i64> purchased;    // locations that this client itself has bought; only their checks are sent from here
    std::set<i64> unpaid;       // purchases that don't count, because no check has come for them
    i64 spent = 0;              // total price of the purchases in `bought`, without those in `unpaid`
    Purchase purchase;          // purchase that the room has not answered yet; there is only one at a time
    std::deque<i64> undo;       // purchases that the room must delete, because another client had spent the fruit first

    void bind(const RoomScope& scope, std::vector<RoomStorage::Value>& values);
    void clear();  // call when the joined room isn't the one that the fruit belongs to
    void forget();

    i64 lifetime() const { return std::max(collected + received, server); }
    // call once a frame; judges what other clients have banked and bought
    void watch();
    // counts the unexplained part of the room's total as fruit that other clients have collected
    void learn() { collected = std::max(collected, server - received); }
    void receive(const ReceivedItem& item);
    void collect(i64 amount);  // call for fruit that the player has collected here; fruit from items goes to `receive`
    void flush();
    void resendChecks();
    bool isPaid(i64 location) const { return bought.contains(location) && !unpaid.contains(location); }

private:
    using Clock = std::chrono::steady_clock;
    using Slots = std::set<i64>;
    enum class Answer { None, Bought, TooLate };
    bool isKnown() const { return bank.isKnown && shop.isKnown; }
    bool isOverspent() const { return isKnown() && lifetime() < spent; }
    std::optional<Slots> readShop(const nlohmann::json& value) const;
    i64 spentOn(const Slots& slots) const;
    void setBought(Slots now);
    bool awaitsCheck(i64 location) const;
    void judgeOthers();
    Clock::time_point toldAt;                // time of the last report that the room's total has grown; `watch` waits a few seconds from then on
    std::optional<Clock::time_point> newAt;  // time at which another client's purchase without a check appeared; it is judged a few seconds later
    u32 judgedAt = 0;                        // value of `ApSession_GetLocationGeneration` when `unpaid` was last compared with the checks
    bool takeBank(const nlohmann::json& value);
    bool takeBankReply(const nlohmann::json& value);
    bool takeShop(const nlohmann::json& value);
    bool takeShopReply(const nlohmann::json& value, const nlohmann::json& before);
    Answer judgePurchase(Slots now, const nlohmann::json& before);
};
