// Brings checks from the game to the room. Checks are first written to the disk, so that they can be sent later if the connection or the program ends.
#pragma once
#include "ap/session/ap_client.h"
#include <set>

// The folder of unconfirmed checks of one room: empty files, each named after its location. Any program can make an empty file, so only checks that RoomMemory
// has, too, are sent without asking the player.
struct PendingStore {
    std::string root;  // folder of the saved adventures; empty: the current folder
    // name of the room's folder and of its RoomMemory file below `root`; empty: the room has neither there, for example because this computer hosts the room
    std::string room;

    std::string folder() const;
    std::string memoryFile() const;
    bool add(const std::string& name) const;
    bool remove(const std::string& name) const;
    bool list(std::vector<std::string>& names) const;  // false: the folder could not be read completely
};

struct LocationChecks {
    std::set<i64> sent;  // sent, but not confirmed: the game counts these locations as checked, APClient not yet
    PendingStore pending;
    // written: locations of unconfirmed checks that were stored without an error; settled: confirmed locations whose files `watch` must still delete
    std::set<i64> written, settled;

    // The values from here to `roomFiles` belong to the room that was joined last, and stay when its connection ends.
    std::set<i64> unconfirmed, held;  // unconfirmed: sent or to be sent, until the room confirms them; held: stored by `ApSession_HoldCheck`, and not sent yet
    bool goalReached = false;
    bool wasUnwritten = false;  // a check could not be written to the disk, and the player must still be warned
    std::string roomSeed;
    // digest of seed, slot name, team, slot and `soloJournal`. Rooms of other computers that were made again from the same seed have the same digest
    std::string roomDigest;
    std::string roomFiles;  // name for PendingStore::room: `roomDigest`, or another digest if the room was made again; empty: no files

    int newRoomsLeft = 4;  // how many more new rooms may get files before the player connects anew; the limit keeps a server from filling the disk

    std::set<u64> proposedTokens;  // feed tokens that this program has sent to rooms without getting an answer, for example because the connection broke

    std::string soloJournal, soloSeed;  // journal file and seed name of a room that this computer hosts; empty: none
    u32 generation = 0;                 // grows when the slot's locations or checks may have changed
    u32 countedAt = 0;                  // value of `generation` when `sentOpen` was last counted
    int sentOpen = 0;                   // number of locations in `sent` that APClient still lists as missing

    std::string memoryFile() const;  // path of the file for RoomMemory; empty: there is none
    void writeDown(i64 location);
    bool send(const std::vector<i64>& locations);     // sends all in one message; false: none was sent
    void watch();                                     // call once a frame; deletes the files of confirmed checks
    void forgetFiles() { written = settled = {}; }    // call when a room is left. The files stay on the disk, and are handled when the room is joined again
    void confirm(const std::vector<i64>& locations);  // call with locations that the room reports as checked

    // The functions from `enterRoom` to `resendLost` are called after a slot was joined. They find out which room this is, and send again what the room lacks.
    void enterRoom(const std::string& seed, const std::string& slotName, i32 team, i32 slot, bool keepsFiles);
    void resend();
    bool recogniseRoom(u64 token);   // false: the progress that was loaded before the call belongs to another room, made from the same seed
    std::optional<u64> lastToken();  // feed token that this program has stored for a room with this `roomDigest`; empty: none
    void resendLost();               // sends the goal again if it was reached, and earned checks that the room seems to have lost

    void reachGoal();
    void tellAll() const;  // sends all checks again, in case some were lost on the way to the room

private:
    bool isMemoryOfRoom(u64 token);
    bool isFirstRoom(u64 token) const;
    void forgetRoom();
    void settle(i64 location);
    std::vector<i64> listWritten();
    void resendUnconfirmed();
    void resendJournal();
    void resendPending();
};

bool send_location(i64 location);  // sends a check without storing it on the disk; false: the check was not sent
