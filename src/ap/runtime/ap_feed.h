// The messages of the multiworld that run over the picture: what came, what was sent, and notices. Nothing is said while no seed is loaded.
// Texts become upper case, and what the game's font lacks becomes a blank.
#pragma once
#include "core/types.h"
#include <span>
#include <string>
#include <string_view>

namespace FeedColour {  // of Font_DrawString
inline constexpr u32 Notice = 1, Useful = 5, Plain = 0, Trap = 6, Progression = 9, Filler = 11;
u32 of(u32 itemFlags);  // progression 1, useful 2, trap 4
}  // namespace FeedColour

struct FeedEntry {
    std::string text;  // at most 95 characters
    u32 colour = FeedColour::Plain;
    i64 item = -1;  // of a line that tells of a received item, with its sender
    i32 sender = -1;
    i32 copies = 1;
    std::size_t tail = 0;  // where the part begins that has to stay readable when the line is shortened; 0 none
    bool hasSound = false;
    bool isOfMoment = false;  // it says why something just happened: on the next level nobody would know what it is about
    // The display's.
    i32 framesLeft = 0;
    bool isShown = false, isDone = false;
};
inline constexpr std::size_t MostFeedLine = 95, MostWaitingLines = 24;

void ApFeed_PushText(std::string_view text);                    // a notice of the program
void ApFeed_PushNotice(std::string_view text, bool hasSender);  // of deaths
void ApFeed_PushTrap(std::string_view text);                    // the same text again: its line counts
void ApFeed_Push(FeedEntry entry);
void ApFeed_PushReceivedItem(i64 item, i32 sender, u32 flags);
void ApFeed_ExpectEcho(i64 item);  // the player has it already: its line is left out when the room sends it

std::span<FeedEntry> ApFeed_Entries();  // oldest first
void ApFeed_Compact();                  // drops those that are done
void ApFeed_DropMoments();              // for another level
void ApFeed_RestoreForRoom();           // while one is joined: another room begins with an empty list
std::string ApFeed_Filter(std::string_view text, std::size_t most = MostFeedLine);
