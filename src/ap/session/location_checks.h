// The way of a check from the game to the room. Until the room confirms it, it lies in a file: an empty one for each check in a folder of the
// saved adventure, or a line in the journal of a room that this computer hosts. So a killed program sends it at its next start.
#pragma once
#include "ap/session/ap_client.h"
#include <set>

// The folder of the checks on their way to one room.
struct PendingStore {
    std::string root;  // the saved adventure's folder
    std::string room;  // the name of the room's folder in it; empty while none is joined, and in a room of this computer

    void setRoom(const std::string& seed, const std::string& slotName, i32 team, i32 slot);
    std::string folder() const;
    bool add(i64 location) const;
    bool remove(i64 location) const;
    bool list(std::vector<i64>& out) const;  // false: not everything could be read
};

struct LocationChecks {
    std::set<i64> sent;         // with a file, and not confirmed: the game sees them as checked, the client does not
    std::set<i64> unconfirmed;  // all of this run, for the room below
    std::string unconfirmedSeed, unconfirmedSlot;
    bool goalReached = false;     // there
    std::optional<u64> goalRoom;  // its feed token, when that had come
    PendingStore pending;

    std::string soloJournal, soloSeed;  // of a room that this computer hosts
    u32 generation = 0;                 // of what the game is told about locations

    void confirm(const std::vector<i64>& locations);  // the room has them

    // After joining. What an earlier connection or an earlier run could not bring to this room is sent again.
    void enterRoom(const std::string& seed, const std::string& slotName, i32 team, i32 slot, bool keepsFiles);
    void resend();
    void reachGoal();
    void resendGoal();  // unless this room was made anew

private:
    void resendUnconfirmed();
    void resendJournal();
    void resendPending();
};

bool send_location(i64 location);  // false: not now
