// State of the connection to the room.
#pragma once
#include "ap/session/ap_client.h"
#include "ap/session/ap_session.h"
#include "ap/session/data_package.h"
#include "ap/session/spoken_schemes.h"

struct SessionLine {
    std::shared_ptr<RefusalDataPackageStore> packages;  // item and location names of each game; `client` uses this store, too
    std::unique_ptr<APClient> client;                   // must not be destroyed inside one of its own handlers
    std::string slotName, password, displayAddress, serverAddress;
    ApStatus status = ApStatus::None;
    std::string statusText;

    bool admitted = false;     // true: the slot is joined and its seed accepted, so `client` isn't null
    bool refused = false;      // true: this program can't play the joined room, so `ApSession_Poll` leaves the room
    bool endsRefused = false;  // true from the refusal of a room until `ApSession_Poll` has ended the client
    bool otherSeed = false;    // true: the address of the played room now has another seed, so the slot was not joined

    bool lockedOut = false;  // true: the played room was made again and can't be played now, so the connection is closed

    int failedAttempts = 0;
    bool keepsTrying = false;  // true once a slot was joined: attempts to reconnect then have no limit
    bool resync = false;       // true: the game must still forget the last room's items, if there are any

    bool mayUseTls = false, tlsFailureTold = false;
    bool insistsOnTls = false;  // the server has used TLS before, so connections to it must use TLS
    SpokenSchemes schemes;
};

// Functions of other folders that the session calls. They stay when a connection ends.
struct SessionHooks {
    const char* (*connectGate)();
    void (*beforeReconnect)();
    void (*roomChanged)(const char* address, const char* slotName);
    bool (*soloJobRuns)();
};
