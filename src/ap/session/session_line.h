// The line to the room: the client, how the connection stands, and when to give up.
#pragma once
#include "ap/session/ap_client.h"
#include "ap/session/ap_session.h"
#include "ap/session/data_package.h"
#include "ap/session/spoken_schemes.h"

struct SessionLine {
    std::shared_ptr<RefusalDataPackageStore> packages;  // the client uses it, too
    std::unique_ptr<APClient> client;                   // goes only between two polls, never inside one of its handlers
    std::string slotName, password, displayAddress, serverAddress;
    ApStatus status = ApStatus::None;
    std::string statusText;

    bool admitted = false;     // the slot is joined and its seed accepted. Never without a client, never together with `refused`
    bool refused = false;      // this program can't play the room: whatever still comes from it is ignored
    bool endsRefused = false;  // the next poll ends the client because of that
    bool otherSeed = false;    // the server came back with another seed than the one that is played, and was not joined

    bool lockedOut = false;  // the room that is played came back with data that this program refuses; its line is closed until it is renewed

    int failedAttempts = 0;
    bool keepsTrying = false;  // once a slot was joined nothing ends the attempts
    bool resync = false;       // the game has to forget all items

    bool mayUseTls = false, tlsFailureTold = false;
    bool insistsOnTls = false;  // since the server had it before
    SpokenSchemes schemes;
};

// What others have decided. It outlives every connection.
struct SessionHooks {
    const char* (*connectGate)();
    void (*beforeReconnect)();
    void (*roomChanged)(const char* address, const char* slotName);
    bool (*soloJobRuns)();
};
