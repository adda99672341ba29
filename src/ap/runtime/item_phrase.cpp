/*
 * Builds the sentence that tells a player which item a check holds, cut to fit a line of 35
 * characters. The location functions look up the scouted item and its names, prefer the short name
 * from `ApItem_FormatName`, and leave the wording to `ApText_BuildHavePhrase`. An empty string
 * means there is nothing to say, and it passes through unchanged.
 */
#include "ap/runtime/item_phrase.h"

#include "ap/contract/seed.h"
#include "ap/runtime/item_names.h"
#include "ap/session/ap_session.h"
#include "core/ids/item.h"
#include "core/text.h"
#include "game/engine/text/game_text.h"

#include <algorithm>

static constexpr std::size_t NamesRoom = 26;  // space for both names in a line of 35 characters
static constexpr std::size_t OwnRoom = 28;    // space for the player's own item and the full stop, in a line of 35 characters
static constexpr std::size_t LongestName = 128;
static constexpr std::string_view Cut = "...";

// True: the item needs no article, as in "HAVE THREE QUENNA."
static bool isCounted(std::string_view item) {
    static constexpr std::string_view Numbers[] = {"TWO", "THREE", "FOUR", "FIVE", "SIX", "SEVEN", "EIGHT", "NINE", "TEN"};
    // Without a space `first` is the whole item, so "TEN" alone still gets an article, while "TEN
    // QUENNA" and "3 MASKS" don't.
    const std::string_view first = item.substr(0, item.find(' '));
    return first.size() < item.size() && (std::ranges::count(Numbers, first) || std::ranges::all_of(first, Str_IsDigit));
}

static std::string shortened(const std::string& text, std::size_t kept) { return text.substr(0, kept) + std::string(Cut); }

std::string ApText_BuildHavePhrase(std::string_view itemName, std::string_view playerName, bool isOwn) {
    const std::string item = Text_Capitals(itemName, LongestName), player = Text_Capitals(playerName, LongestName);
    if (Str_IsEmptyOrUnknown(item) || (!isOwn && Str_IsEmptyOrUnknown(player))) return {};
    // "HAVE A " takes 7 characters and leaves 28: up to 27 for the name and one for the full stop,
    // or 25 and the dots.
    if (isOwn) return (isCounted(item) ? "HAVE " : "HAVE A ") + (item.size() < OwnRoom ? item + "." : shortened(item, OwnRoom - Cut.size()));

    const auto phrase = [](const std::string& who, const std::string& what) { return "HAVE " + who + "'S " + what; };
    // "HAVE ", "'S " and the full stop take 9 characters, which leaves 26 for both names.
    if (item.size() + player.size() <= NamesRoom) return phrase(player, item + ".");
    // A short item stays whole and the player's name is cut: an item of 19 leaves 26 - 3 - 19 = 4
    // letters and the dots.
    if (item.size() <= 19) return phrase(shortened(player, NamesRoom - Cut.size() - item.size()), item + ".");
    // Both are long: 8 + 13 + 14 = 35, with the dots in place of the full stop.
    if (player.size() > 20) return phrase(shortened(player, 10), shortened(item, 11));
    // The dots end the sentence here, so the item gains the full stop's place: a player of 20
    // leaves it 4 letters.
    return phrase(player, shortened(item, NamesRoom + 1 - Cut.size() - player.size()));
}

static bool isOwnKey(const ScoutedItem& item) { return item.player == ApSession_GetSlotNumber() && item.item == ids::Items::id(ids::Items::Key); }

static const ScoutedItem* itemAt(i64 location) { return ContentPlan_IsSeedLoaded() ? ApSession_GetScoutedItem(location) : nullptr; }

std::string ApText_RewardTextForLocation(i64 location) {
    const ScoutedItem* const scouted = itemAt(location);
    const auto names = ApSession_GetScoutedItemNames(location);
    if (!scouted || !names || isOwnKey(*scouted)) return {};
    const std::string shortName = ApItem_FormatName(scouted->item);
    return ApText_BuildHavePhrase(shortName.empty() ? names->item : shortName, names->player, scouted->player == ApSession_GetSlotNumber());
}

std::string ApText_PodiumTextForLocation(i64 location) {
    const ScoutedItem* const scouted = itemAt(location);
    // Must test for the own Key first, because the reward text is empty for it.
    return scouted && isOwnKey(*scouted) ? "HAVE A KEY." : ApText_RewardTextForLocation(location);
}
