// Shows the player's friends what is being played, through the chat program Discord on this computer. A separate thread communicates with Discord, so only
// RichPresence_Stop waits.
#pragma once
#include "core/types.h"
#include <string>

struct RichPresenceActivity {
    std::string details, state;  // two lines of at most 128 bytes; a line of less than two bytes is left out
    i64 start = 0;               // when the activity began, in seconds since 1970; 0: no time is shown
    bool operator==(const RichPresenceActivity&) const = default;
};
enum class RichPresenceStatus { Off, NotFound, Connected, Refused };  // NotFound: Discord isn't running, the search goes on; Refused: wrong application id

void RichPresence_Configure(bool isEnabled, const std::string& applicationId);
void RichPresence_SetActivity(const RichPresenceActivity& activity);
RichPresenceStatus RichPresence_GetStatus();
// Returns how many messages Discord has refused so far. message: the reason for one of them.
u32 RichPresence_GetLastError(std::string& message);
void RichPresence_Stop(int timeoutMs);  // call at the program's end; waits up to `timeoutMs` until friends see no activity any more

void ApPresence_Tick();  // call once a frame; shows friends what is being played, if the player has switched that on
