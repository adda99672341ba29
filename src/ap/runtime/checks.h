// Reports checks that the player has earned, and describes the items behind checks. Nothing is reported in a race that doesn't count (Race_AllowsChecks), and
// no check twice. An id below 0 always means "no such check".
#pragma once
#include "core/types.h"
#include <array>
#include <span>

// Sends an earned check to the room, now or after the next connection. True: the check is new, so the formatted text was logged, and ApCheck_AnnounceSentItem
// was called.
[[gnu::format(printf, 2, 3)]] bool ApCheck_ReportLocation(i64 location, const char* format, ...);

struct CheckNote {  // a check that was earned in this race, for the display after the race
    i64 location;
    i32 code;  // CheckCode of a won reward; -1 for a podium check
    i32 rung;  // for a podium check its index in PodiumIds, else -1
};
// Like ApCheck_ReportLocation, but the display after the race also shows the check. With `announce` false the caller informs the player.
[[gnu::format(printf, 3, 4)]] bool ApCheck_Report(const CheckNote& note, bool announce, const char* format, ...);
std::span<const CheckNote> ApCheck_RecentChecks();  // this race's checks for rewards and places, oldest first; only the first 8 are kept
void ApCheck_ForgetRecentChecks();
i64 ApCheck_LastReward();        // location of the check that replaced the last won reward; -1: none
void ApCheck_ForgetToldRungs();  // call after a new connection: problems with podium checks are logged again

// shows in the message feed who gets the item, for example "BLUE KEY TO ANN"; shows nothing for the player's own items
void ApCheck_AnnounceSentItem(i64 location);

// The five rungs of a podium: first place held, third or better held, fifth or better held, finished third or better, finished.
inline constexpr int PodiumRungs = 5;
using PodiumIds = std::array<i64, PodiumRungs>;
inline constexpr PodiumIds NoPodium = {-1, -1, -1, -1, -1};
void ApCheck_ReportPodiumFinish(i32 track, const PodiumIds& ids, i32 place);
void ApCheck_ReportPodiumHeld(i32 track, const PodiumIds& ids, i32 place);
void ApCheck_PausePodium(bool isPaused);  // true: DeathLink has made the player lose this race, so that its place earns no checks

// What the game shows of the item at a location.
struct LocationItem {
    enum Owner { OwnSlot, OtherSlot, Unknown = 3 } owner = Unknown;
    i32 kind = 10;  // ItemIdKind; 10 is Other, which includes unknown items and those of other games
    u32 flags = 0;  // bits of ItemFlag; the seed may disguise a trap as progression or filler
};
LocationItem ApCheck_LocationItemInfo(i64 location);
u64 ApCheck_Mix(i64 location, i32 salt);  // a number that looks random, but is always the same for the same location and salt
