#include "ap/runtime/item_phrase.h"

#include "ap/contract/seed.h"
#include "ap/runtime/item_names.h"
#include "ap/session/ap_session.h"
#include "core/ids/item.h"
#include "core/text.h"

static constexpr std::size_t NamesRoom = 26;  // for both names; 35 characters less "HAVE ", "'S " and the point
static constexpr std::size_t OwnRoom = 28;    // less "HAVE A "; the point goes when the name is cut
static constexpr std::string_view Cut = "...";

// Words of the characters that the game's font has, in capitals and with single spaces.
static std::string cleaned(std::string_view name) {
    std::string text;
    bool isBetween = false;
    for (const char c : name) {
        const char upper = c >= 'a' && c <= 'z' ? static_cast<char>(c - 'a' + 'A') : c;
        const bool isWord = (upper >= 'A' && upper <= 'Z') || std::string_view("_!%'+,-./0123456789:<=>?").find(upper) != std::string_view::npos;
        if (isWord && isBetween && !text.empty()) text += ' ';
        if (isWord) text += upper;
        isBetween = !isWord;
    }
    return text;
}

static std::string shortened(const std::string& text, std::size_t kept) { return text.substr(0, kept) + std::string(Cut); }

std::string ApText_BuildHavePhrase(std::string_view itemName, std::string_view playerName, bool isOwn) {
    const std::string item = cleaned(itemName), player = cleaned(playerName);
    if (Str_IsEmptyOrUnknown(item) || (!isOwn && Str_IsEmptyOrUnknown(player))) return {};
    if (isOwn) return "HAVE A " + (item.size() < OwnRoom ? item + "." : shortened(item, OwnRoom - Cut.size()));

    const auto phrase = [](const std::string& who, const std::string& what) { return "HAVE " + who + "'S " + what; };
    if (item.size() + player.size() <= NamesRoom) return phrase(player, item + ".");
    if (item.size() <= 19) return phrase(shortened(player, NamesRoom - Cut.size() - item.size()), item + ".");
    if (player.size() > 20) return phrase(shortened(player, 10), shortened(item, 11));
    return phrase(player, shortened(item, NamesRoom + 1 - Cut.size() - player.size()));
}

std::string ApText_RewardTextForLocation(i64 location) {
    const ScoutedItem* const scouted = ContentPlan_IsSeedLoaded() ? ApSession_GetScoutedItem(location) : nullptr;
    const auto names = ApSession_GetScoutedItemNames(location);
    if (!scouted || !names) return {};
    const bool isOwn = scouted->player == ApSession_GetSlotNumber();
    if (isOwn && scouted->item == ids::Items::id(ids::Items::Key)) return {};  // which is what the game itself tells
    const std::string shortName = ApItem_FormatName(scouted->item);
    return ApText_BuildHavePhrase(shortName.empty() ? names->item : shortName, names->player, isOwn);
}
