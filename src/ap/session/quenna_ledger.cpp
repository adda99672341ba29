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
constexpr std::size_t LongestLocation = 12;  // digits
constexpr int HintOnlyNew = 2;               // create_as_hint of a scout request: makes hints, and announces only new ones

QuennaLedger& ledger() { return g_session.quenna; }

std::optional<i64> bankValue(const json& value) { return value.is_null() ? 0 : StorageJson_ReadInRange(value, 0, MostBanked); }

}  // namespace

// Reads the room's record of bought shop slots. Members that are no location with a price are ignored.
static bool ShopRecord_Parse(const json& value, ShopPrices& bought) {
    if (!value.is_object()) return value.is_null();
    for (const auto& [name, priceValue] : value.items()) {
        const auto location = StorageKey_ReadLocation(name, LongestLocation);
        const auto price = StorageJson_ReadInRange(priceValue, 0, HighestPrice);
        if (location && price) bought[*location] = i32(*price);
    }
    return true;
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
    spent = spentOn(bought);
    received = 0;  // counted anew from the list of items that the room sends next
    hasBank = rules.banksQuenna || !rules.shop.empty();
    if (!hasBank) return;
    values.push_back({bank.key, [this](const json& value, const json* before) { return before ? takeBankReply(value) : takeBank(value); },
                      [this] { return json(std::min(lifetime(), MostBanked)); }});
    const auto ownShop = [this] {
        json record = json::object();
        for (const auto& [location, price] : bought) record[std::to_string(location)] = price;
        return record;
    };
    values.push_back({shop.key, [this](const json& value, const json* before) { return before ? takeShopReply(value, *before) : takeShop(value); }, ownShop});
}

void QuennaLedger::clear() {
    server = collected = local = 0;
    merged = false;
    setBought({});
}

void QuennaLedger::receive(const ReceivedItem& item) {
    if (item.index == 0) received = 0;
    if (hasBank) received += ids::Items::fruit(item.item);
}

// Another client's total may include fruit from items that have not arrived here yet. So this function waits a few seconds before the difference counts as
// collected by that client.
void QuennaLedger::watch() {
    constexpr std::chrono::seconds LongestWay{3};
    const bool isExplained = server <= collected + received || g_session.items.isIncomplete;
    if (!isExplained && bank.isKnown && std::chrono::steady_clock::now() - toldAt > LongestWay) learn();
}

void QuennaLedger::setBought(ShopPrices now) {
    bought = std::move(now);
    spent = spentOn(bought);
}

void QuennaLedger::forget() {
    bank.isKnown = shop.isKnown = false;
    told = 0;
    purchase = {};
    undo.clear();
}

i64 QuennaLedger::spentOn(const ShopPrices& slots) const {
    i64 sum = 0;
    for (const auto& [location, paid] : slots) {
        const auto listed = prices.find(location);
        if (prices.empty())
            sum += paid;
        else if (listed != prices.end())
            sum += listed->second;
    }
    return sum;
}

void QuennaLedger::flush() {
    if (!Storage_MayWriteProgress()) return;
    const i64 total = collected + received;
    if (bank.isKnown && told <= server && server < total && Storage_Write("quenna_bank_set", bank.key, 0, true, "max", total)) told = total;
    if (undo.empty()) return;
    ShopPrices left = bought;
    std::erase_if(undo, [&](i64 location) {
        if (!Storage_Write("quenna_shop_pop", shop.key, json::object(), true, "pop", std::to_string(location))) return false;
        left.erase(location);
        return true;
    });
    setBought(std::move(left));
}

// ---- values that the room sends

bool QuennaLedger::takeBank(const json& value) {
    const auto total = bankValue(value);
    if (!total) return false;
    bank.isKnown = true;
    server = *total;
    learn();
    collected += std::exchange(local, 0);
    merged = true;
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
    ShopPrices now;
    if (!ShopRecord_Parse(value, now)) return false;
    shop.isKnown = true;
    purchase = {};
    setBought(std::move(now));
    ApLog_Print("[AP QUENNA SHOP] wallet retrieved valid=1 bought=%zu\n", bought.size());
    resendChecks();
    return true;
}

bool QuennaLedger::takeShopReply(const json& value, const json& before) {
    const i64 location = purchase.location;
    ShopPrices now;
    if (value.is_null() || !ShopRecord_Parse(value, now)) return false;
    switch (judgePurchase(std::move(now), before)) {
    case Answer::None: break;
    case Answer::Bought:
        ApLog_Print("[AP QUENNA SHOP] bought %lld; sending its check\n", static_cast<long long>(location));
        send_location(location);
        break;
    case Answer::TooLate:
        ApLog_Print("[AP QUENNA SHOP] %lld refused: the fruit was spent elsewhere first; undoing\n", static_cast<long long>(location));
        undo.push_back(location);
        flush();
        break;
    }
    return true;
}

// Compares the purchase with the shop's record as it was before this client's write: if two clients spend the same fruit, only the second one finds too little.
QuennaLedger::Answer QuennaLedger::judgePurchase(ShopPrices now, const json& before) {
    ShopPrices earlier;
    setBought(std::move(now));
    if (!purchase.isPending() || !bought.contains(purchase.location)) return Answer::None;
    const Purchase own = std::exchange(purchase, {});
    ShopRecord_Parse(before, earlier);
    return earlier.contains(own.location) || lifetime() - spentOn(earlier) >= own.price ? Answer::Bought : Answer::TooLate;
}

// Sends the checks of bought slots that the room doesn't have yet. Sends nothing while more was spent than banked: one of the clients will take its purchase
// back.
void QuennaLedger::resendChecks() {
    if (!g_session.line.admitted || !shop.isKnown) return;
    if (isOverspent()) {
        ApLog_Print("[AP QUENNA SHOP] wallet overspent by %lld: unchecked purchases wait\n", static_cast<long long>(spent - lifetime()));
        return;
    }
    std::vector<i64> lost;
    for (const auto& [location, price] : prices) {  // other programs may write the record, so only locations of the shop count
        if (!bought.contains(location) || !ApSession_IsLocationOpen(location)) continue;
        ApLog_Print("[AP QUENNA SHOP] resending the check of bought slot %lld\n", static_cast<long long>(location));
        lost.push_back(location);
    }
    g_session.checks.send(lost);
}

// ---- what the game asks and does

i64 ApSession_GetQuennaBanked() { return g_session.line.refused ? 0 : ledger().lifetime() + ledger().local; }
i64 ApSession_GetQuennaSpendable() { return g_session.line.refused ? 0 : ledger().lifetime() - ledger().spent; }
bool ApSession_IsQuennaShopKnown() { return g_session.line.admitted && ledger().bank.isKnown && ledger().shop.isKnown; }
bool ApSession_IsShopBuyPending() { return ledger().purchase.isPending() || !ledger().undo.empty(); }
bool ApSession_IsShopSlotBought(i64 location) { return !g_session.line.refused && ledger().bought.contains(location); }

void ApSession_BankQuenna(i64 amount) {
    if (g_session.line.refused || amount <= 0 || ledger().identity.empty()) return;
    if (ledger().bank.isKnown) ledger().learn();
    (ledger().merged ? ledger().collected : ledger().local) += amount;
    g_session.memory.write();
    ledger().flush();
}

ShopBuy ApSession_BuyShopSlot(i64 location, i32 price, i32 onSaleAt) {
    QuennaLedger& own = ledger();
    if (!Storage_MayWriteProgress() || !ApSession_IsSlotLocation(location) || !ApSession_IsQuennaShopKnown()) return ShopBuy::NotPossible;
    if (ApSession_IsShopBuyPending()) return ShopBuy::Busy;
    if (ApSession_IsLocationChecked(location) || own.bought.contains(location)) return ShopBuy::AlreadyBought;
    if (own.lifetime() < onSaleAt) return ShopBuy::NotOnSale;
    if (ApSession_GetQuennaSpendable() < price) return ShopBuy::TooDear;

    own.purchase = {location, price};
    if (!Storage_Write("quenna_shop_buy", own.shop.key, json::object(), true, "update", {{std::to_string(location), price}})) {
        own.purchase = {};
        return ShopBuy::NotPossible;
    }
    ApLog_Print("[AP QUENNA SHOP] buying %lld for %d\n", static_cast<long long>(location), price);
    return ShopBuy::Sent;
}

bool quenna_shop_hint(std::span<const i64> locations) {
    if (!g_session.line.admitted || locations.empty()) return false;
    return Session_Send("quenna_shop_hint", [&] { return g_session.line.client->LocationScouts({locations.begin(), locations.end()}, HintOnlyNew); });
}
