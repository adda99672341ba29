#include "ap/runtime/ap_feed.h"

#include "ap/contract/seed.h"
#include "ap/runtime/item_names.h"
#include "ap/session/ap_session.h"
#include "ap/session/item_flags.h"
#include "core/settings.h"
#include "core/text.h"
#include "game/engine/text/game_text.h"
#include <algorithm>
#include <optional>
#include <vector>

namespace {
constexpr std::size_t LongestName = 83, MostEchoes = 8;  // LongestName: characters after the count in a line like "3 DAX BOOST+"
constexpr i64 TrapLine = -2;                             // `FeedEntry::item` of lines about traps

struct Feed {
    std::vector<FeedEntry> entries;
    std::vector<i64> echoes;
    std::optional<u64> room, token;  // room: hash of seed and slot; token: differs between two rooms with the same seed
};
Feed s_feed;

void makeRoom() {
    const auto waits = [](const FeedEntry& entry) { return !entry.isShown; };
    auto& entries = s_feed.entries;
    if (std::size_t(std::ranges::count_if(entries, waits)) < MostWaitingLines) return;
    const auto ofMoment = std::ranges::find_if(entries, [&](const FeedEntry& entry) { return waits(entry) && entry.isOfMoment; });
    entries.erase(ofMoment != entries.end() ? ofMoment : std::ranges::find_if(entries, waits));
}

std::string nameOf(i64 item, i32 sender) {
    if (const std::string own = ApItem_FormatName(item); !own.empty()) return own;
    const auto names = ApSession_GetReceivedItemNames(item, sender);
    return names ? std::string(names->item) : "AP ITEM";
}

// Returns the newest line about a received item if that line has the same item and sender and is still shown or waiting; otherwise null.
FeedEntry* lineOfSame(i64 item, i32 sender) {
    const auto newest = std::find_if(s_feed.entries.rbegin(), s_feed.entries.rend(), [](const FeedEntry& entry) { return entry.item >= 0; });
    const bool isSame = newest != s_feed.entries.rend() && newest->item == item && newest->sender == sender && !newest->isDone;
    return isSame ? &*newest : nullptr;
}
void countAnother(FeedEntry& line, std::string_view text) {
    line.text = ApFeed_Filter(std::to_string(++line.copies) + ' ' + std::string(text.substr(0, LongestName)));
    line.tail = 0;
    line.framesLeft = 0;  // 0 gives the line its full time again
}
}  // namespace

u32 FeedColour::of(u32 flags) {
    return flags & ItemFlag::Progression ? Progression : flags & ItemFlag::Useful ? Useful : flags & ItemFlag::Trap ? Trap : Filler;
}

std::string ApFeed_Filter(std::string_view text, std::size_t most) { return Text_Capitals(text, most); }

void ApFeed_Push(FeedEntry entry) {
    entry.text = ApFeed_Filter(entry.text);
    if (entry.text.empty() || !ContentPlan_IsSeedLoaded()) return;
    makeRoom();
    s_feed.entries.push_back(std::move(entry));
}

void ApFeed_PushText(std::string_view text) {
    const auto stands = [](const FeedEntry& entry) { return !entry.isDone && entry.colour == FeedColour::Notice; };
    const auto newest = std::find_if(s_feed.entries.rbegin(), s_feed.entries.rend(), stands);
    if (newest != s_feed.entries.rend() && newest->text == ApFeed_Filter(text)) return void(newest->framesLeft = 0);  // 0 gives the line its full time again
    ApFeed_Push({.text = std::string(text), .colour = FeedColour::Notice, .hasSound = true});
}
void ApFeed_PushNotice(std::string_view text, bool hasSender) {
    ApFeed_Push({.text = std::string(text), .colour = hasSender ? FeedColour::Plain : FeedColour::Trap, .hasSound = true, .isOfMoment = true});
}

void ApFeed_PushTrap(std::string_view text) {
    const auto isSame = [shown = ApFeed_Filter(text)](const FeedEntry& entry) {
        return entry.item == TrapLine && !entry.isDone && entry.text.ends_with(shown);
    };
    if (const auto line = std::ranges::find_if(s_feed.entries, isSame); line != s_feed.entries.end()) return countAnother(*line, text);
    ApFeed_Push({.text = std::string(text), .colour = FeedColour::Trap, .item = TrapLine, .hasSound = true});
}

void ApFeed_ExpectEcho(i64 item) {
    s_feed.echoes.push_back(item);
    // the room should have sent the oldest item by now
    if (s_feed.echoes.size() > MostEchoes) s_feed.echoes.erase(s_feed.echoes.begin());
}

void ApFeed_PushReceivedItem(i64 item, i32 sender, u32 flags) {
    constexpr i32 NoFiller = 2;  // value of `itemFeed` that hides filler items
    if (const auto echo = std::find(s_feed.echoes.begin(), s_feed.echoes.end(), item); echo != s_feed.echoes.end()) {
        s_feed.echoes.erase(echo);
        return;
    }
    if (g_settings.itemFeed == NoFiller && !(flags & ItemFlag::Any)) return;
    std::string text = ApFeed_Filter(nameOf(item, sender));
    if (FeedEntry* const line = lineOfSame(item, sender)) return countAnother(*line, text);
    std::size_t tail = 0;
    const auto names = ApSession_GetReceivedItemNames(item, sender);
    if (sender != ApSession_GetSlotNumber() && names && !names->player.empty()) {
        tail = text.size();
        text += " FROM " + ApFeed_Filter(names->player);
    }
    ApFeed_Push({.text = text, .colour = FeedColour::of(flags), .item = item, .sender = sender, .tail = tail, .hasSound = true});
}

std::span<FeedEntry> ApFeed_Entries() { return s_feed.entries; }
void ApFeed_Compact() {
    std::erase_if(s_feed.entries, [](const FeedEntry& entry) { return entry.isDone; });
}

void ApFeed_DropMoments() { std::erase_if(s_feed.entries, &FeedEntry::isOfMoment); }

void ApFeed_RestoreForRoom() {
    const std::optional<u64> room = ApSession_GetRoomSlotHash(), token = ApSession_GetRoomFeedToken();  // the token arrives later than the hash
    const bool isAnew = token && s_feed.token && token != s_feed.token;  // true: another room, even if it was made from the same seed
    if (room != s_feed.room || isAnew) s_feed = {};
    s_feed.room = room;
    if (token) s_feed.token = token;
}
