// Keeps in a file what this program has done in a room, for example earned checks. Checks that the room has forgotten are sent again from this file.
#pragma once
#include "ap/session/ap_session.h"
#include "core/id_table.h"
#include <set>
#include <vector>

struct RoomMemory {
    std::optional<u64> room;  // number that identifies the room (`feedToken` of RoomAdmission); empty until it is known
    std::set<i64> checks;     // checks that count as earned by this user, also those that the room has confirmed
    i32 kartFruit = 0;        // received fruit that the player's kart still has to get
    u32 usedItems = 0;        // a bit for each item of useful_items.cpp that a race has used up

    // Progress that may come from another computer, an earlier version of this program, or somebody else.
    struct {
        std::set<i64> checks;
        u32 bosses = 0;
        i64 collected = 0;
    } unproven;
    bool isRoomKnown() const;  // true if the progress that `hasUnproven` compares with is known; before that `hasUnproven` is false
    bool hasUnproven() const;  // true if the room lacks progress from `unproven`, or if files of an earlier version of this program hold some
    void takeUnproven();       // sends unproven progress to the room, and counts it as this user's own from now on

    // Reads the file; an empty path: nothing is stored. isSealed: checks, bosses and collected fruit without a valid seal count as unproven.
    void open(const std::string& file, bool isSealed);
    bool isFileGone() const;  // true: the file was deleted after `write`, for example together with its room
    void setRoom(u64 token);  // assigns the file that `open` has read to this room; call only while `room` is empty. token: the room's feed token
    void restoreProgress();   // call when `room` is known; bosses that the room has forgotten will be sent again
    void noteCheck(i64 location);
    void noteBosses(u32 bits);              // stores newly beaten bosses; bits as in FlagRecords::bossesWon
    void noteFruit(i64 amount, i64 total);  // amount: fruit to add to `ownFruit`; total: fruit collected by all clients of the slot
    // Returns the total of collected fruit: what the room knows (`inRoom`), plus fruit of this computer that the room has forgotten.
    i64 restoredFruit(i64 inRoom) const;
    bool noteEffect(const ReceivedItem& item);  // marks the item's one-time effect as done; false: this was done before, or the room sends too many items
    void write();
    void watch();  // call once a frame; writes what is not on the disk yet
    void keepKartFruit(i32 amount);
    void keepUsedItems(u32 bits);

private:
    std::unordered_set<u64, IdHash> effects;  // digests of the received items whose one-time effect is done
    u32 bosses = 0;                           // a bit for each boss that counts as beaten by this user
    i64 collected = 0;                        // fruit collected by all clients of the slot together, as known at the last call of `noteFruit`
    i64 ownFruit = 0;                         // part of `collected` that counts as this user's own
    std::string path, unwritten;
    bool needsSeals = false;  // true: checks, bosses and collected fruit in the file count as this user's own only with a valid seal
    std::string sealKey;      // key for the seals, which prove that this user's programs wrote a line; empty: no seals are needed, or the key can't be read
    int framesToWait = 0;     // frames until `watch` tries again to write, after an attempt has failed

    std::string sealOf(std::string_view line) const;
    std::string sealedLine(std::string_view word, u64 number) const;
    void readLine(std::string_view line);

    struct OldFruit {  // received fruit that an earlier version of this program had not banked yet; one old file has it for all rooms
        i64 waiting = 0;
        u64 digest = 0;      // digest of this room's line; 0: the file has no such line
        std::string others;  // lines of other rooms, which must stay in the file
    };
    u64 takenFruit = 0;  // digest of the old file's line whose fruit was already taken over; 0: none
    OldFruit readOldFruit() const;
    std::vector<std::string> listOld() const;
    void takeOld();
};
