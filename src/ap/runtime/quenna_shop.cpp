/*
 * Works out what the shop of a hub sells, how each slot stands for the player and which text it
 * shows, and asks the room for hints about unsold slots. A level is first turned into the index of
 * a shop; without a shop or a bound seed, the functions that take a level return something empty
 * or do nothing. The state of a slot is derived anew in each call from what the session knows, so
 * a purchase or newly banked fruit shows at once. Kept between calls is just which shops were
 * already hinted, and that is dropped when the room changes.
 */
#include "ap/runtime/quenna_shop.h"

#include "ap/contract/admission.h"
#include "ap/contract/content_plan.h"
#include "ap/contract/seed.h"
#include "ap/contract/slot_options.h"
#include "ap/runtime/ap_feed.h"
#include "ap/runtime/checks.h"
#include "ap/runtime/entry_state.h"
#include "ap/runtime/item_names.h"
#include "ap/runtime/received_items.h"
#include "ap/session/ap_session.h"
#include "ap/session/item_flags.h"
#include "core/ids/item.h"
#include "core/ids/level.h"
#include "core/text.h"
#include "game/engine/game_state.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <iterator>
#include <optional>

using namespace ids;

namespace {
// Index: that of PlanQuennaShop::hubs.
constexpr i32 ShopLevels[] = {Level::DriftwoodShore, Level::PrismHollow, Level::SunkenVaults, Level::FrostfenReach, Level::IronspireKeep};

i32 shopOf(i32 level) {  // -1: the level has no shop, or no seed is played
    const auto* const found = std::ranges::find(ShopLevels, level);
    return found == std::end(ShopLevels) || !ContentPlan_IsBound() ? -1 : i32(found - ShopLevels);
}

// Values of SlotOptions::shopTrapItems. OtherClass: a trap has the colour of another kind of item; Decoy: a trap has a name like a prize; Misspelt: such a
// name, usually with a mistake.
enum TrapLook { AsItself, OtherClass, Misspelt, Decoy };
// `disguised` picks an entry with the lowest five bits of its mix, so all 32 places must be
// filled: a missing one would be a null pointer that is then turned into a string.
constexpr const char* Decoys[32] = {
    "SAPPHIRE RELIC",   "GOLD RELIC",       "PLATINUM RELIC", "TROPHY",       "RED VEK TOKEN",   "GREEN VEK TOKEN", "BLUE VEK TOKEN",
    "YELLOW VEK TOKEN", "RED GEM",          "GREEN GEM",      "BLUE GEM",     "YELLOW GEM",      "PURPLE GEM",      "KEY",
    "BOSS KEY",         "PURPLE VEK TOKEN", "GOLD TROPHY",    "SILVER RELIC", "CRYSTAL KEY",     "DIAMOND RELIC",   "HUB KEY",
    "GOLDEN KEY",       "VEK TOKEN",        "MASTER KEY",     "RUBY RELIC",   "PLATINUM TROPHY", "WHITE GEM",       "ORANGE GEM",
    "CLEAR GEM",        "EMERALD RELIC",    "CUP TROPHY",     "RELIC KEY"};

// Gives the key to the right, or the one to the left at the end of a row: Q becomes W, P becomes
// O. Characters outside the rows, such as a space, stay as they are. `letter` must not be 0,
// because `strchr` would then find the end of the row.
char neighbourOf(char letter) {
    static constexpr const char* Rows[] = {"QWERTYUIOP", "ASDFGHJKL", "ZXCVBNM"};
    for (const char* const row : Rows)
        if (const char* const at = std::strchr(row, letter)) return at[1] ? at[1] : at[-1];
    return letter;
}

// `name` needs at least two characters: the position is taken modulo its length less one, so that
// `at + 1` is still a letter. For "KEY" and position 1 the edits give "KYE", "KRY", "KY" and
// "KEEY". Swapping the two E of "GREEN", or mistyping a space, changes nothing.
std::string misspelt(std::string name, u64 mix) {
    enum Edit { Swap, Mistype, Drop, Double };
    const std::size_t at = std::size_t(mix >> 8) % (name.size() - 1);
    switch (Edit(mix >> 16 & 3)) {
    case Swap: std::swap(name[at], name[at + 1]); break;
    case Mistype: name[at] = neighbourOf(name[at]); break;
    case Drop: name.erase(at, 1); break;
    case Double: name.insert(at, 1, name[at]); break;
    }
    return name;
}

ShopGoods disguised(const std::string& name, i64 location, u32 flags) {
    const SlotOptions& options = ContentPlan_Options();
    // One mix of the location and the seed's salt drives the whole disguise: the low bits choose
    // the decoy or the colour, the bits from 8 up the position of the mistake, and bits 16 and 17
    // its kind.
    const u64 mix = ApCheck_Mix(location, options.shopTrapItemsSalt);
    const char* const decoy = Decoys[mix & 31];
    switch (options.shopTrapItems) {
    case OtherClass: return {name, mix & 1 ? FeedColour::Progression : FeedColour::Filler};
    case Misspelt: return {misspelt(decoy, mix), FeedColour::Progression};
    case Decoy: return {decoy, FeedColour::Progression};
    default: return {name, FeedColour::of(flags)};
    }
}

// The number of an item is turned into a name only if the item is for this slot. For another
// player's item without a known name the result stays unknown, and `QuennaShop_Goods` shows a
// general text.
std::string nameOf(const ScoutedItem& item, i64 location) {
    constexpr std::size_t LongestItem = 39;
    const auto names = ApSession_GetScoutedItemNames(location);
    std::string name = names ? std::string(names->item) : "";
    if (Str_IsEmptyOrUnknown(name) && item.player == ApSession_GetSlotNumber()) name = ApItem_FormatName(item.item);
    return ApFeed_Filter(name, LongestItem);
}

std::string receiverOf(const ScoutedItem& item, i64 location) {
    constexpr std::size_t LongestPlayer = 23;
    const auto names = ApSession_GetScoutedItemNames(location);
    if (item.player == ApSession_GetSlotNumber() || !names || names->player.empty()) return {};
    return " (" + ApFeed_Filter(names->player, LongestPlayer) + ')';
}

// Either sign is enough, so a slot that was bought counts as sold even while its location isn't
// checked yet.
bool isSold(i64 location) { return ApSession_IsLocationChecked(location) || ApSession_IsShopSlotBought(location); }

bool mayHint() {
    const bool waits = ContentPlan_Options().padHintsWaitForSpoiler && !ApItems_Count(Items::id(Items::WarpPadPreview));
    return ContentPlan_IsBound() && ContentPlan_Get().shop.hints && ApSession_IsQuennaShopKnown() && ApSession_HasScoutInfo() && !waits;
}

// An item that wasn't scouted gets no hint, whichever items the option asks for.
bool isHinted(const PlanShopSlot& slot) {
    const ScoutedItem* const item = ApSession_GetScoutedItem(slot.location);
    return item && !isSold(slot.location) && (!ContentPlan_Options().shopHintsProgressionOnly || (item->flags & ItemFlag::Progression));
}

}  // namespace

void QuennaShop_SendHints(i32 level) {
    static struct {
        std::optional<u64> room;
        std::array<bool, PlanQuennaShop::Hubs> isDone{};
    } s_told;
    const i32 shop = shopOf(level);
    if (shop < 0 || !mayHint()) return;
    // Another room token clears the marks of all shops, so that each can be hinted again in the
    // new room.
    if (const auto room = ApSession_GetRoomFeedToken(); s_told.room != room) s_told = {room, {}};
    if (s_told.isDone[std::size_t(shop)]) return;
    std::vector<i64> wanted;
    for (const PlanShopSlot& slot : QuennaShop_Slots(level))
        if (isHinted(slot)) wanted.push_back(slot.location);
    // A shop is done if there was nothing to ask for or the ask returned true. After false it
    // stays open, and the next call tries again while the menu is shown.
    s_told.isDone[std::size_t(shop)] = wanted.empty() || quenna_shop_hint(wanted);
}

std::span<const PlanShopSlot> QuennaShop_Slots(i32 level) {
    const i32 shop = shopOf(level);
    return shop < 0 ? std::span<const PlanShopSlot>() : ContentPlan_Get().shop.hubs[std::size_t(shop)];
}

// The order decides: sold comes first, then the lifetime total against the unlock, then the
// spendable fruit against the price. With an unlock of 20 and a price of 5, a total of 18 gives
// NotOnSale even if all 18 could be spent; a total of 25 with 3 left to spend gives TooDear.
ShopEntry QuennaShop_EntryState(const PlanShopSlot& slot) {
    if (isSold(slot.location)) return ShopEntry::Sold;
    if (ApSession_GetQuennaBanked() < slot.unlockBanked) return ShopEntry::NotOnSale;
    return ApSession_GetQuennaSpendable() < slot.price ? ShopEntry::TooDear : ShopEntry::Affordable;
}

ShopGoods QuennaShop_Goods(const PlanShopSlot& slot) {
    constexpr u32 Unknown = 4;
    const ScoutedItem* const item = ApSession_GetScoutedItem(slot.location);
    if (!item) return {"", Unknown};
    const std::string name = nameOf(*item, slot.location);
    if (Str_IsEmptyOrUnknown(name)) return {"UNKNOWN ITEM", Unknown};
    // A trap loses its disguise once its slot is sold, and then shows its own name and colour.
    const bool isTrap = (item->flags & ItemFlag::Trap) && !isSold(slot.location);
    ShopGoods goods = isTrap ? disguised(name, slot.location, ApCheck_LocationItemInfo(slot.location).flags) : ShopGoods{name, FeedColour::of(item->flags)};
    // Added after the disguise, so the receiver is the real one even if the name is a decoy.
    goods.text += receiverOf(*item, slot.location);
    return goods;
}

std::string ApQuennaShop_Summary(i32 level) {
    if (QuennaShop_Slots(level).empty()) return {};
    i32 left = 0, inLogic = 0, unknown = 0, onSale = 0, affordable = 0;
    for (const PlanShopSlot& slot : QuennaShop_Slots(level)) {
        const LogicStatus status = ApLogic_LocationStatus(slot.location);
        const ShopEntry state = QuennaShop_EntryState(slot);
        // Leaves out checked locations but not slots that are merely bought: such a slot still
        // counts as left, though not as on sale, because its state is Sold.
        if (ApSession_IsLocationChecked(slot.location)) continue;
        ++left;
        inLogic += status == LogicStatus::InLogic;
        unknown += status == LogicStatus::Unknown;
        // Includes what the player can't pay yet: one affordable slot and one that is too dear
        // give "2 ON SALE, 1 AFFORDABLE".
        onSale += state == ShopEntry::Affordable || state == ShopEntry::TooDear;
        affordable += state == ShopEntry::Affordable;
    }
    std::string text = "QUENNA SHOP: " + std::to_string(left) + " LEFT, " + std::to_string(inLogic) + " IN LOGIC";
    if (unknown) text += ", " + std::to_string(unknown) + " UNKNOWN";
    if (ApSession_IsQuennaShopKnown()) text += ", " + std::to_string(onSale) + " ON SALE, " + std::to_string(affordable) + " AFFORDABLE";
    return text;
}
