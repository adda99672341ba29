// Reports checks that the player has earned, and describes the items behind checks.
#pragma once
#include "core/types.h"
#include <array>
#include <span>

// Sends an earned check to the room, now or after the next connection. True: the check is new, and the formatted text was logged. `location` below 0: no check.
[[gnu::format(printf, 2, 3)]] bool ApCheck_ReportLocation(i64 location, const char* format, ...);

struct CheckNote {  // a check that was earned in this race, for the display after the race
    i64 location;
    i32 code;  // CheckCode of a won reward; -1 for a podium check
    i32 rung;  // index in PodiumIds; -1: no podium check
};
// Like `ApCheck_ReportLocation`, and adds the check to `ApCheck_RecentChecks`. `announce` false: the caller informs the player.
[[gnu::format(printf, 3, 4)]] bool ApCheck_Report(const CheckNote& note, bool announce, const char* format, ...);
std::span<const CheckNote> ApCheck_RecentChecks();  // oldest first; only the first 8 are kept
void ApCheck_ForgetRecentChecks();
i64 ApCheck_LastReward();        // location of the check that replaced the last won reward; -1: none
void ApCheck_ForgetToldRungs();  // call after a new connection: problems with podium checks are logged again

// shows in the message feed who gets the item, for example "BLUE KEY TO ANN"; shows nothing for the player's own items
void ApCheck_AnnounceSentItem(i64 location);

// Rungs are checks for places in a race: held 1st, held 3rd or better, held 5th or better, finished 3rd or better, finished.
inline constexpr int PodiumRungs = 5;
using PodiumIds = std::array<i64, PodiumRungs>;
inline constexpr PodiumIds NoPodium = {-1, -1, -1, -1, -1};
void ApCheck_ReportPodiumFinish(i32 track, const PodiumIds& ids, i32 place);
void ApCheck_ReportPodiumHeld(i32 track, const PodiumIds& ids, i32 place);
void ApCheck_PausePodium(bool isPaused);  // true: places in this race earn no checks

struct LocationItem {
    enum Owner { OwnSlot, OtherSlot, Unknown = 3 } owner = Unknown;
    i32 kind = 10;  // ItemIdKind; 10 is Other, which includes unknown items and those of other games
    u32 flags = 0;  // bits of ItemFlag; the seed may disguise a trap
};
LocationItem ApCheck_LocationItemInfo(i64 location);
u64 ApCheck_Mix(i64 location, i32 salt);  // looks random, but is the same for the same location and salt
