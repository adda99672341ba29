#include "ap/session/quenna_ledger.h"
#include "ap/session/seed_plan.h"
#include "ap/session/session.h"
#include "core/ids/item.h"
#include "core/log.h"
#include <nlohmann/json.hpp>

using json = nlohmann::json;

namespace {

constexpr i64 MostBanked = 1'000'000'000;
constexpr i32 HighestPrice = 100'000;
constexpr std::size_t LongestLocation = 12;    // digits of a location in the shop's record; longer entries are ignored
constexpr std::chrono::seconds LongestWay{3};  // how long to wait for the items or checks that explain a change by another client
constexpr int HintOnlyNew = 2;                 // create_as_hint of a scout request: makes hints, and announces only new ones

QuennaLedger& ledger() { return g_session.quenna; }

std::optional<i64> bankValue(const json& value) { return value.is_null() ? 0 : StorageJson_ReadInRange(value, 0, MostBanked); }

}  // namespace

// Returns the locations of all bought shop slots in the room's record. Entries that don't fit the seed's shops are ignored, since other programs may have
// written them. No result: `value` is neither an object nor null.
std::optional<QuennaLedger::Slots> QuennaLedger::readShop(const json& value) const {
    Slots slots;
    if (value.is_null()) return slots;
    if (!value.is_object()) return {};
    for (const auto& [name, price] : value.items()) {
        const auto location = StorageKey_ReadLocation(name, LongestLocation);
        if (location && prices.contains(*location) && StorageJson_ReadInRange(price, 0, HighestPrice)) slots.insert(*location);
    }
    return slots;
}

void QuennaLedger::bind(const RoomScope& scope, std::vector<RoomStorage::Value>& values) {
    const std::string suffix = ":" + scope.suffix();
    std::string now = StorageKey_LengthPrefixed(scope.address) + StorageKey_LengthPrefixed(suffix);
    if (identity != now) clear();
    identity = std::move(now);
    bank.key = "vek_quenna_banked_v1" + suffix;
    shop.key = "vek_quenna_shop_v1" + suffix;
    forget();

    const SeedRules rules = g_seedPlan.rules();
    prices.clear();
    for (const SeedRules::ShopSlot& slot : rules.shop) prices[slot.location] = slot.price;
    std::erase_if(bought, [this](i64 location) { return !prices.contains(location); });
    spent = spentOn(bought);
    received = 0;  // counted anew from the list of items that the room sends next
    hasBank = rules.banksQuenna || !rules.shop.empty();
    if (!hasBank) return;
    values.push_back({bank.key, [this](const json& value, const json* before) { return before ? takeBankReply(value) : takeBank(value); },
                      [this] { return json(std::min(std::max(lifetime(), g_session.memory.restoredFruit(collected) + received), MostBanked)); }});
    const auto ownShop = [this] {
        json record = json::object();
        for (const i64 location : bought) record[std::to_string(location)] = prices.at(location);
        return record;
    };
    values.push_back({shop.key, [this](const json& value, const json* before) { return before ? takeShopReply(value, *before) : takeShop(value); }, ownShop});
}

void QuennaLedger::clear() {
    server = collected = local = 0;
    merged = false;
    purchased = unpaid = {};
    setBought({});
}

void QuennaLedger::receive(const ReceivedItem& item) {
    if (item.index == 0) received = 0;
    if (hasBank) received += ids::Items::fruit(item.item);
}

// If the room's total is higher than the fruit known here, the difference counts as collected by other clients. This happens after a few seconds, since the
// fruit may come from an item that has not arrived here yet. Also judges the purchases of other clients.
void QuennaLedger::watch() {
    const bool isExplained = server <= collected + received || g_session.items.isIncomplete;
    if (!isExplained && bank.isKnown && Clock::now() - toldAt > LongestWay) learn();
    if (g_session.line.admitted && shop.isKnown) judgeOthers();
}

bool QuennaLedger::awaitsCheck(i64 location) const { return !purchased.contains(location) && !ApSession_IsLocationChecked(location); }

// Decides which purchases of other clients count: those whose check has come or may still be on its way. If no check comes in time, the shop sells the location
// again.
void QuennaLedger::judgeOthers() {
    const bool isOverdue = newAt && Clock::now() - *newAt > LongestWay;
    if (!isOverdue && std::exchange(judgedAt, ApSession_GetLocationGeneration()) == ApSession_GetLocationGeneration()) return;
    const bool wasOverspent = isOverspent();
    std::erase_if(unpaid, ApSession_IsLocationChecked);
    if (isOverdue) {
        std::ranges::copy_if(bought, std::inserter(unpaid, unpaid.end()), [this](i64 location) { return awaitsCheck(location); });
        newAt.reset();
        ApLog_Print("[AP QUENNA SHOP] purchases without a check: %zu don't count\n", unpaid.size());
    }
    spent = spentOn(bought);
    if (wasOverspent && !isOverspent()) resendChecks();
}

void QuennaLedger::setBought(Slots now) {
    const auto isNew = [this](i64 location) { return awaitsCheck(location) && !unpaid.contains(location); };
    if (!newAt && std::ranges::any_of(now, isNew)) newAt = Clock::now();
    bought = std::move(now);
    spent = spentOn(bought);
}

void QuennaLedger::forget() {
    bank.isKnown = shop.isKnown = false;
    told = 0;
    newAt.reset();
    purchase = {};
    undo.clear();
}

i64 QuennaLedger::spentOn(const Slots& slots) const {
    i64 sum = 0;
    for (const i64 location : slots)
        if (!unpaid.contains(location)) sum += prices.at(location);
    return sum;
}

void QuennaLedger::flush() {
    if (!Storage_MayWriteProgress()) return;
    const i64 total = collected + received;
    if (bank.isKnown && told <= server && server < total && Storage_Write("quenna_bank_set", bank.key, 0, true, "max", total)) told = total;
    if (undo.empty()) return;
    Slots left = bought;
    std::erase_if(undo, [&](i64 location) {
        if (!Storage_Write("quenna_shop_pop", shop.key, json::object(), true, "pop", std::to_string(location))) return false;
        left.erase(location);
        return true;
    });
    setBought(std::move(left));
}

bool QuennaLedger::takeBank(const json& value) {
    const auto total = bankValue(value);
    if (!total) return false;
    bank.isKnown = true;
    server = *total;
    learn();
    collected = g_session.memory.restoredFruit(collected);
    merged = true;
    if (local) collect(std::exchange(local, 0));
    ApLog_Print("[AP QUENNA BANK] retrieved valid=1 lifetime=%lld server=%lld\n", static_cast<long long>(lifetime()), static_cast<long long>(server));
    flush();
    return true;
}

bool QuennaLedger::takeBankReply(const json& value) {
    const bool wasOverspent = isOverspent();
    const auto total = bankValue(value);
    if (!total || value.is_null()) return false;
    if (*total > server) toldAt = std::chrono::steady_clock::now();
    server = std::max(server, *total);
    flush();
    if (wasOverspent && !isOverspent()) resendChecks();
    return true;
}

bool QuennaLedger::takeShop(const json& value) {
    auto now = readShop(value);
    if (!now) return false;
    shop.isKnown = true;
    purchase = {};
    setBought(std::move(*now));
    ApLog_Print("[AP QUENNA SHOP] wallet retrieved valid=1 bought=%zu\n", bought.size());
    resendChecks();
    return true;
}

bool QuennaLedger::takeShopReply(const json& value, const json& before) {
    const i64 location = purchase.location;
    auto now = readShop(value);
    if (value.is_null() || !now) return false;
    switch (judgePurchase(std::move(*now), before)) {
    case Answer::None: break;
    case Answer::Bought:
        ApLog_Print("[AP QUENNA SHOP] bought %lld; sending its check\n", static_cast<long long>(location));
        ApSession_SendCheck(location);
        break;
    case Answer::TooLate:
        ApLog_Print("[AP QUENNA SHOP] %lld refused: the fruit was spent elsewhere first; undoing\n", static_cast<long long>(location));
        purchased.erase(location);
        undo.push_back(location);
        flush();
        break;
    }
    return true;
}

// Judges by the shop's record from before the purchase, since only earlier purchases can have spent the fruit.
QuennaLedger::Answer QuennaLedger::judgePurchase(Slots now, const json& before) {
    setBought(std::move(now));
    if (!purchase.isPending() || !bought.contains(purchase.location)) return Answer::None;
    const Purchase judged = std::exchange(purchase, {});
    const Slots earlier = readShop(before).value_or(Slots());
    return earlier.contains(judged.location) || lifetime() - spentOn(earlier) >= judged.price ? Answer::Bought : Answer::TooLate;
}

// Sends the checks of this client's purchases, except those that the room has or that are on their way. Sends nothing while more was spent than banked, since a
// purchase may still be taken back.
void QuennaLedger::resendChecks() {
    if (!g_session.line.admitted || !shop.isKnown) return;
    if (isOverspent()) {
        ApLog_Print("[AP QUENNA SHOP] wallet overspent by %lld: unchecked purchases wait\n", static_cast<long long>(spent - lifetime()));
        return;
    }
    for (const i64 location : purchased) {
        if (!bought.contains(location) || !ApSession_IsLocationOpen(location)) continue;
        ApLog_Print("[AP QUENNA SHOP] resending the check of bought slot %lld\n", static_cast<long long>(location));
        ApSession_SendCheck(location);
    }
}

i64 ApSession_GetQuennaBanked() { return g_session.line.refused ? 0 : ledger().lifetime() + ledger().local; }
i64 ApSession_GetQuennaSpendable() { return g_session.line.refused ? 0 : ledger().lifetime() - ledger().spent; }
bool ApSession_IsQuennaShopKnown() { return g_session.line.admitted && ledger().bank.isKnown && ledger().shop.isKnown; }
bool ApSession_IsShopBuyPending() { return ledger().purchase.isPending() || !ledger().undo.empty(); }
bool ApSession_IsShopSlotBought(i64 location) { return !g_session.line.refused && ledger().isPaid(location); }

void QuennaLedger::collect(i64 amount) {
    if (!merged) {
        local += amount;
        return;
    }
    collected += amount;
    g_session.memory.noteFruit(amount, collected);
}

void ApSession_BankQuenna(i64 amount) {
    if (g_session.line.refused || amount <= 0 || ledger().identity.empty()) return;
    if (ledger().bank.isKnown) ledger().learn();
    ledger().collect(amount);
    ledger().flush();
}

ShopBuy ApSession_BuyShopSlot(i64 location, i32 price, i32 onSaleAt) {
    QuennaLedger& own = ledger();
    if (!Storage_MayWriteProgress() || !ApSession_IsSlotLocation(location) || !ApSession_IsQuennaShopKnown()) return ShopBuy::NotPossible;
    if (ApSession_IsShopBuyPending()) return ShopBuy::Busy;
    if (ApSession_IsLocationChecked(location) || own.isPaid(location)) return ShopBuy::AlreadyBought;
    if (own.lifetime() < onSaleAt) return ShopBuy::NotOnSale;
    if (ApSession_GetQuennaSpendable() < price) return ShopBuy::TooDear;

    g_session.storage.reclaim(own.shop.key);  // otherwise nothing could be bought while the shop's record is one of the avoided values
    own.purchase = {location, price};
    if (!Storage_Write("quenna_shop_buy", own.shop.key, json::object(), true, "update", {{std::to_string(location), price}})) {
        own.purchase = {};
        return ShopBuy::NotPossible;
    }
    own.purchased.insert(location);
    own.unpaid.erase(location);
    ApLog_Print("[AP QUENNA SHOP] buying %lld for %d\n", static_cast<long long>(location), price);
    return ShopBuy::Sent;
}

bool quenna_shop_hint(std::span<const i64> locations) {
    if (!g_session.line.admitted || locations.empty()) return false;
    return Session_Send("quenna_shop_hint", [&] { return g_session.line.client->LocationScouts({locations.begin(), locations.end()}, HintOnlyNew); });
}
