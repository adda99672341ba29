/*
 * Reads the developers' switches from environment variables and writes the movers' log. The
 * variables are looked up again on each call. Only turns on Held, which turns on Any.
 */
#include "game/world/hazards/mover_switches.h"
#include "game/engine/game_globals.h"
#include "platform/plat.h"
#include <cstdio>
#include <cstdlib>

namespace {
bool isSet(const char* name) { return std::getenv(name); }
}  // namespace

bool MoverSwitch_Rest() { return isSet("VEK_DEV_MOVERS_REST"); }
bool MoverSwitch_Only() { return isSet("VEK_DEV_MOVERS_ONLY"); }
bool MoverSwitch_Held() { return MoverSwitch_Only() || isSet("VEK_DEV_MOVERS_HELD"); }
bool MoverSwitch_Any() { return MoverSwitch_Held() || isSet("VEK_DEV_MOVERS_OPEN"); }
bool MoverSwitch_Hidden() { return isSet("VEK_DEV_HIDE_MOVERS"); }

void MoverLog_Append(const char* line) {
    const char* const path = std::getenv("VEK_DEV_MOVER_LOG");
    std::FILE* const file = path ? Plat_Open(path, "a") : nullptr;
    if (!file) return;
    // Opening and closing the file for one line keeps earlier lines if the game stops abruptly.
    std::fputs(line, file);
    std::fclose(file);
}
bool MoverLog_IsDue() {
    constexpr int Usual = 293;
    if (!isSet("VEK_DEV_MOVER_LOG")) return false;
    const char* const text = std::getenv("VEK_DEV_MOVER_LOG_EVERY");
    const int every = text ? std::atoi(text) : Usual;
    // Text that isn't a number gives 0, which turns the log off and avoids a division by zero.
    return every > 0 && Game().frameCount % every == 0;
}
