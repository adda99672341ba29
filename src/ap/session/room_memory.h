// What this program has done in a room: its checks, the items whose effect comes only once, beaten bosses and collected fruit. All of it is on the disk
// before the room hears of it. The program may end first, or the room come back from an older save, also while nobody plays: then it is told again.
// The file lies beside those of the checks on their way. That of a room of this computer lies in the room's folder, and goes back with it.
#pragma once
#include "ap/session/ap_session.h"
#include <set>

struct RoomMemory {
    std::set<i64> checks;  // also what the room has confirmed
    i32 kartFruit = 0;     // received, and in no kart yet

    // When the room has told its feed token. False: it was made anew from the same seed, and nothing of the old one counts.
    bool recognise(const std::string& file, u64 token, bool isHostedHere);
    void restoreProgress();  // after that: the room hears of what it has forgotten
    void noteCheck(i64 location);
    bool noteEffect(const ReceivedItem& item);  // false: that very item has had it
    void write();
    void watch();  // once a frame
    void keepKartFruit(i32 amount);

private:
    std::optional<u64> room;  // the token
    std::set<u64> effects;    // digests of the items that have had theirs
    u32 bosses = 0;
    i64 collected = 0;
    std::string path, unwritten;
    int framesToWait = 0;  // after the disk has taken nothing

    void read();
    void readLine(std::string_view line);
    void noteProgress();
};
