// The room's messages as lines of plain text, for example chat and hints.
#pragma once
#include "ap/session/ap_client.h"
#include "ap/session/ap_session.h"
#include <deque>

struct MessageLog {
    static constexpr std::size_t MostKept = 64;

    std::deque<SessionMessage> kept;
    u32 count = 0;  // messages since the log was last cleared, including those that `kept` has dropped
    u32 generation = 0;

    void clear();
    void add(const APClient::PrintJSONArgs& message);
};

// The player's alias, "Server" for slot 0, or "Unknown". The text may be gone after the next poll, or when the room is left.
std::string_view Session_PlayerName(const APClient& client, i32 slot);
