// What the player has done becomes a check here: it is sent at once when the race counts (Race_AllowsChecks), never twice, and the feed tells whom
// its item reaches. An id below 0 stands for "no such check" everywhere.
#pragma once
#include "core/types.h"
#include <array>
#include <span>

// The line goes to the client's log when the check is sent. True when it was.
[[gnu::format(printf, 2, 3)]] bool ApCheck_ReportLocation(i64 location, const char* format, ...);

struct CheckNote {  // for the display after the race
    i64 location;
    i32 code;  // CheckCode, -1 none
    i32 rung;  // of the podium, -1 none
};
// The same, and the race's end shows it. Without `announce` the caller tells the player himself.
[[gnu::format(printf, 3, 4)]] bool ApCheck_Report(const CheckNote& note, bool announce, const char* format, ...);
std::span<const CheckNote> ApCheck_RecentChecks();  // at most 8, in order
void ApCheck_ForgetRecentChecks();
i64 ApCheck_LastReward();        // behind the last reward that was won; -1: it was the reward itself
void ApCheck_ForgetToldRungs();  // after a new connection: what is odd about a podium is logged anew

void ApCheck_AnnounceSentItem(i64 location);  // "BLUE KEY TO ANN"

// The five rungs of a podium: first, third and fifth place held, finished on the podium, finished.
inline constexpr int PodiumRungs = 5;
using PodiumIds = std::array<i64, PodiumRungs>;
inline constexpr PodiumIds NoPodium = {-1, -1, -1, -1, -1};
void ApCheck_ReportPodiumFinish(i32 track, const PodiumIds& ids, i32 place);
void ApCheck_ReportPodiumHeld(i32 track, const PodiumIds& ids, i32 place);
void ApCheck_PausePodium(bool isPaused);  // a race that DeathLink has taken away earns no place

// What lies behind a location, as item boxes and letters show it.
struct LocationItem {
    enum Owner { OwnSlot, OtherSlot, Unknown = 3 } owner = Unknown;
    i32 kind = 10;  // ItemIdKind; 10 none that can be shown
    u32 flags = 0;  // as they are to look: the seed may disguise traps
};
LocationItem ApCheck_LocationItemInfo(i64 location);
u64 ApCheck_Mix(i64 location, i32 salt);  // the same number for the same location of a seed
