// The way of a check from the game to the room. Until the room confirms it, it lies in a file: an empty one for each check in a folder of the
// saved adventure, or a line in the journal of a room that this computer hosts. So a killed program sends it at its next start.
#pragma once
#include "ap/session/ap_client.h"
#include <set>

// The folder of the checks on their way to one room: empty files, whose names tell everything.
struct PendingStore {
    std::string root;  // the saved adventure's folder
    std::string room;  // the name of the room's folder in it; empty while none is joined, and in a room of this computer

    void setRoom(const std::string& seed, const std::string& slotName, i32 team, i32 slot);
    std::string folder() const;
    std::string memoryFile() const;
    bool add(const std::string& name) const;
    bool remove(const std::string& name) const;
    bool list(std::vector<std::string>& names) const;  // false: not everything could be read
};

struct LocationChecks {
    std::set<i64> sent;  // with a file, and not confirmed: the game sees them as checked, the client does not
    PendingStore pending;
    std::set<i64> written, settled;  // which have a file there, and which of these the room has confirmed: those files go, some in each frame

    // Of this run, for the room that was joined last.
    std::set<i64> unconfirmed, held;  // held: written down, and sent when the player goes on
    bool goalReached = false;
    bool wasUnwritten = false;  // the disk did not take one of them, and the player does not know
    std::string roomSeed, roomSlot;

    std::string soloJournal, soloSeed;  // of a room that this computer hosts
    u32 generation = 0;                 // of what the game is told about locations
    u32 countedAt = 0;                  // the generation of the next number
    int sentOpen = 0;                   // how many of `sent` the client still has as missing

    std::string memoryFile() const;  // of RoomMemory
    bool writeDown(i64 location);
    bool send(const std::vector<i64>& locations);     // together; false: not now
    void watch();                                     // once a frame
    void forgetFiles() { written = settled = {}; }    // another room's. What is left of them goes when that room is joined again
    void confirm(const std::vector<i64>& locations);  // the room has them

    // After joining. What an earlier connection or an earlier run could not bring to this room is sent again.
    void enterRoom(const std::string& seed, const std::string& slotName, i32 team, i32 slot, bool keepsFiles);
    void resend();
    bool recogniseRoom(u64 token);  // false: it was made anew from the same seed, and nothing of the old one counts
    void resendLost();              // what a server that was set back to an older save has forgotten, and the goal
    void reachGoal();
    void tellAll() const;  // every check that was ever done here

private:
    void settle(i64 location);
    std::vector<i64> listWritten();
    void resendUnconfirmed();
    void resendJournal();
    void resendPending();
};

bool send_location(i64 location);  // false: not now
