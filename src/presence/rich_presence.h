// Tells the player's friends what he plays, through the chat program on his own machine. A thread of its own talks to that program: whoever calls
// here never waits for it.
#pragma once
#include "core/types.h"
#include <string>

struct RichPresenceActivity {
    std::string details, state;  // the two lines, at most 128 bytes each; one of a single letter is left out
    i64 start = 0;               // seconds since 1970, 0 none
    bool operator==(const RichPresenceActivity&) const = default;
};
enum class RichPresenceStatus { Off, NotFound, Connected, Refused };  // NotFound: it goes on looking

void RichPresence_Configure(bool isEnabled, const std::string& applicationId);
void RichPresence_SetActivity(const RichPresenceActivity& activity);
RichPresenceStatus RichPresence_GetStatus();
u32 RichPresence_GetLastError(std::string& message);  // how many activities were refused, and why the first one of this connection was
void RichPresence_Stop(int timeoutMs);                // for good

void ApPresence_Tick();  // once a frame: what the player does now
