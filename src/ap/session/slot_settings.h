// Settings that belong to the slot, not to the computer, such as difficulty and racer.
#pragma once
#include "ap/session/ap_session.h"
#include <deque>
#include <nlohmann/json_fwd.hpp>

struct SlotSettings {
    template <class T> struct Setting {
        std::optional<T> value;
        u32 revision = 0;  // grows with each call of `take`, so that the game notices the new value; unused for `difficulty`

        void take(const T& told) {
            value = told;
            ++revision;
        }
    };
    Setting<i32> difficulty, character;
    std::optional<i32> untoldDifficulty;  // difficulty that was chosen without a connection; the next joined room gets it
    bool isCharacterKnown = false;        // false: the room's value of `character` has not arrived yet
    Setting<SlotValues> editStats, rankSelection;
    std::deque<SlotValues> rankEchoes;  // own rank selections that the room has not sent back yet; they must not undo newer ones

    void forget();
    void take(const std::string& key, const nlohmann::json& value, bool isReply);
};
