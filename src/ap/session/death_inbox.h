// Deaths of other players that the game still has to take, the oldest first.
#pragma once
#include "ap/session/ap_session.h"
#include <deque>
#include <nlohmann/json_fwd.hpp>

struct DeathInbox {
    static constexpr std::size_t MostKept = 11;

    std::deque<ReceivedDeath> waiting;
    u32 dropped = 0;

    void take(const nlohmann::json& bounce);
};
