// Messages of the multiworld that appear over the game's picture.
#pragma once
#include "core/types.h"
#include <span>
#include <string>
#include <string_view>

namespace FeedColour {  // colours for `Font_DrawString`
inline constexpr u32 Notice = 1, Useful = 5, Plain = 0, Trap = 6, Progression = 9, Filler = 11;
u32 of(u32 itemFlags);  // itemFlags: bits of ItemFlag
}  // namespace FeedColour

struct FeedEntry {
    std::string text;  // at most `MostFeedLine` characters
    u32 colour = FeedColour::Plain;
    i64 item = -1;  // id of the received item; below 0: the line is about something else
    i32 sender = -1;
    i32 copies = 1;
    std::size_t tail = 0;  // index in `text` of an ending like " FROM ANN"; 0: none
    bool hasSound = false;
    bool isOfMoment = false;  // true: the line is only about this moment, and `ApFeed_DropMoments` removes such lines

    i32 framesLeft = 0;  // frames until a shown line disappears; 0: the full time starts anew
    bool isShown = false, isDone = false;
};
inline constexpr std::size_t MostFeedLine = 95, MostWaitingLines = 24;

void ApFeed_PushText(std::string_view text);  // a notice of the program. If the newest notice says the same, only its time on the screen starts anew
void ApFeed_PushNotice(std::string_view text, bool hasSender);  // about a received death; `hasSender`: true for an ignored death, which has another colour
void ApFeed_PushTrap(std::string_view text);  // if the feed still has a line with this text, that line shows how many traps there were, and no line is added
void ApFeed_Push(FeedEntry entry);
void ApFeed_PushReceivedItem(i64 item, i32 sender, u32 flags);
void ApFeed_ExpectEcho(i64 item);  // prevents a second line when the room sends this item

std::span<FeedEntry> ApFeed_Entries();  // the lines, oldest first
void ApFeed_Compact();                  // removes entries whose time on the screen is over
void ApFeed_DropMoments();              // removes lines with `isOfMoment`; call for every new level
void ApFeed_RestoreForRoom();           // empties the feed if the player has joined another room
std::string ApFeed_Filter(std::string_view text, std::size_t most = MostFeedLine);
