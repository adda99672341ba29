// What the room tells its players, as lines of plain text: items found, hints, chat, who comes and goes.
#pragma once
#include "ap/session/ap_client.h"
#include "ap/session/ap_session.h"
#include <deque>

struct MessageLog {
    static constexpr std::size_t MostKept = 64;

    std::deque<SessionMessage> kept;
    u32 count = 0;  // since it began, those that are gone included
    u32 generation = 0;

    void clear();
    void add(const APClient::PrintJSONArgs& message);
};

// A name of the room for people to read. Valid until the next poll.
std::string_view Session_PlayerName(const APClient& client, i32 slot);
