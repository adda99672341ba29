/*
 * Ends the program with a message that shows the damaged callback value, after calling
 * `Suspect_Accuse`.
 */
#include "psx/callback.h"

#include "core/fatal.h"
#include "core/suspect.h"

#include <cstdio>

void Callback_Refuse(u32 raw) {
    Suspect_Accuse();
    char message[80];
    std::snprintf(message, sizeof message, "The game's memory is damaged: %08x is none of its functions.", raw);
    Native_Fatal("VEK Native - Memory", message);
}
