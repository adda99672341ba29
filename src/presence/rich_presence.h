// Shows the player's friends on Discord what is being played.
#pragma once
#include "core/types.h"
#include <string>

struct RichPresenceActivity {
    std::string details, state;  // two lines, cut after 128 bytes
    i64 start = 0;               // seconds since 1970; 0: no time is shown
    bool operator==(const RichPresenceActivity&) const = default;
};
// NotFound: no connection to Discord; Refused: by Discord, usually because of a wrong application id
enum class RichPresenceStatus { Off, NotFound, Connected, Refused };

void RichPresence_Configure(bool isEnabled, const std::string& applicationId);
void RichPresence_SetActivity(const RichPresenceActivity& activity);
RichPresenceStatus RichPresence_GetStatus();
// Returns the number of refused messages; `message`: the reason for one of them.
u32 RichPresence_GetLastError(std::string& message);
void RichPresence_Stop(int timeoutMs);  // waits up to `timeoutMs` until friends see no activity any more

void ApPresence_Tick();  // call once a frame
