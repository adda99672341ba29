// What this program has done in a room: its checks, the items whose effect comes only once, beaten bosses and banked fruit. A room may come back from an
// older save, also while nobody plays, and is told again then. It lies in a file beside those of the checks on their way. A room of this computer has
// none: who sets that one back wants the older one.
#pragma once
#include "ap/session/ap_session.h"
#include <set>

struct RoomMemory {
    std::set<i64> checks;  // also what the room has confirmed

    // When the room has told its feed token. False: it was made anew from the same seed, and nothing of the old one counts.
    bool recognise(const std::string& file, u64 token);
    void restoreProgress();  // after that: the room hears of what it has forgotten
    void noteCheck(i64 location);
    bool noteEffect(const ReceivedItem& item);  // false: that very item has had it
    void write();
    void watch();  // once a frame: fruit is banked often

private:
    std::optional<u64> room;  // the token
    std::set<u64> effects;    // digests of the items that have had theirs
    u32 bosses = 0;
    i64 banked = 0;
    std::string path, unwritten;  // path: empty without a file
    int frames = 0;

    void read();
    void readLine(std::string_view line);
    void noteProgress();
};
