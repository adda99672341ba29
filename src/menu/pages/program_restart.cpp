/*
 * Starts the program anew and ends this one. Everything is saved and finished first, then the
 * locks are released, and only then does `start` run.
 */
#include "menu/pages/program_restart.h"

#include "ap/link/room_link.h"
#include "ap/link/steam.h"
#include "core/file_writer.h"
#include "core/log.h"
#include "core/settings.h"
#include "game/engine/cards/card_driver.h"
#include "menu/asks.h"
#include "menu/unsaved_rewards.h"
#include "psx/memcard/card_files.h"
#include "renderer/window_services.h"
#include "solo/solo.h"
#include "states/records.h"

#include <cstdio>
#include <cstdlib>

bool Restart_IsThroughSteam() {
    // The variable must be present and hold an id that can be parsed.
    const char* const id = std::getenv("SteamGameId");
    return id && Steam_ParseGameId(id);
}

void Restart_Program(bool (*start)(), const char* log) {
    constexpr int WriterTimeoutMs = 2000;
    Adventure_KeepAtEnd();
    Window_SavePlacement();
    ConfigIni_Save();
    Solo_ShutdownAll();
    MemCard_FinishAll();  // the memory cards' files must be complete when the new program reads them
    Records_Finish();
    BackgroundWriter_WaitIdle(WriterTimeoutMs);
    // Both locks are given up before the start, so that the new program can take them. If the
    // start fails, this program takes them back and goes on.
    MemCard_ReleaseLock();
    RoomLink_ReleasePrimaryLock();
    if (!start()) {
        RoomLink_AcquirePrimaryLock();
        MemCard_AcquireLock();
        return;
    }
    ApLog_WriteLine(log);
    App_QuitFromMenu();
}
