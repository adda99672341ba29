// Settings that follow the slot, not the computer. They are written whole, and the last writer wins.
#pragma once
#include "ap/session/ap_session.h"
#include <deque>
#include <nlohmann/json_fwd.hpp>

struct SlotSettings {
    template <class T> struct Setting {
        std::optional<T> value;
        u32 revision = 0;  // counts values that the game has not set itself

        void take(const T& told) {
            value = told;
            ++revision;
        }
    };
    Setting<i32> difficulty, character;
    std::optional<i32> untoldDifficulty;  // chosen without a room; the next one learns it
    bool isCharacterKnown = false;        // the room has answered, also when it has none
    Setting<SlotValues> editStats, rankSelection;
    std::deque<SlotValues> rankEchoes;  // our own selections that the room has not repeated yet, the oldest first

    void forget();
    void take(const std::string& key, const nlohmann::json& value, bool isReply);
};
