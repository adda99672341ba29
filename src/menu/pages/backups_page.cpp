#include "menu/pages/backups_page.h"

#include "ap/link/room_link.h"
#include "ap/link/steam.h"
#include "ap/session/ap_session.h"
#include "core/ids/icon.h"
#include "core/ids/pad.h"
#include "core/settings.h"
#include "game/engine/game_globals.h"
#include "game/engine/sound/sound.h"
#include "menu/asks.h"
#include "menu/pages/page_list.h"
#include "menu/text/menu_text.h"
#include "menu/text/ui_text.h"
#include "renderer/window_services.h"
#include "solo/solo.h"
#include "states/backup.h"

#include <cstdio>
#include <cstdlib>
#include <string>
#include <vector>

using namespace ids;

namespace {
constexpr i32 Top = 56, Step = 12, VisibleRows = 10, TextTop = 84, TextWidth = 400;
constexpr const char* NotPrepared = "The restore could not be prepared. Nothing was changed.";
constexpr const char* ThroughSteam = "Quit the game and start it again from Steam to load the backup.";
constexpr const char* NotRestarted = "The game could not start again by itself. Quit and start it again to load the backup.";

enum class Page { List, Restore, Message };
struct Backups {
    std::vector<BackupInfo> all;
    std::string scheduled;  // comes back with the next start
    i32 row = 0;
    Page page = Page::List;
    const char* message = nullptr;
};
Backups s_backups;

void play(Sound::Type sound) { Sound_PlayEffectDefault(sound, SoundPlain); }
const BackupInfo& chosen() { return s_backups.all[std::size_t(s_backups.row)]; }
bool isScheduled(const BackupInfo& backup) { return backup.name == s_backups.scheduled; }

// ---- the list

std::string timeText(const BackupInfo& backup) {
    constexpr const char* Months[] = {"JAN", "FEB", "MAR", "APR", "MAY", "JUN", "JUL", "AUG", "SEP", "OCT", "NOV", "DEC"};
    char text[48];
    std::snprintf(text, sizeof text, "%s %d %02d:%02d", Months[backup.time.tm_mon % 12], backup.time.tm_mday, backup.time.tm_hour, backup.time.tm_min);
    return text;
}

const char* kindText(const BackupInfo& backup) {
    if (isScheduled(backup)) return "AT NEXT START";
    switch (backup.reason) {
    case BackupReason::Play: return "WHILE PLAYING";
    case BackupReason::BeforeRestore: return "BEFORE A RESTORE";
    default: return "GAME START";
    }
}

void drawContents(const BackupInfo& backup, i32 y) {
    if (!backup.otherFiles) return;
    const std::string seeds = std::to_string(backup.otherFiles) + " PLAY SOLO " + (backup.otherFiles == 1 ? "SEED" : "SEEDS");
    UiText_DrawClipped((backup.cardFiles ? "SAVE AND " : "HOLDS ") + seeds,
                       {PageRow::Middle, y, 464, Font::Small, TextColour::White | TextColour::AlignCentre});
}

void showMessage(const char* message) {
    s_backups.message = message;
    s_backups.page = Page::Message;
}

void unschedule() {
    Backup_CancelRestore();
    s_backups.scheduled.clear();
    play(Sound::MenuChoose);
}

bool runList(u32 tapped) {
    constexpr i32 ContentsLine = 184;
    Backups& b = s_backups;
    const i32 count = i32(b.all.size());
    if (tapped & PadBit::MenuBack) {
        play(Sound::MenuBack);
        return true;
    }
    if (!count) {
        UiText_DrawWrappedBlock("No backups yet. One is kept each time the game starts, and every 15 minutes while you play.", PageRow::Middle, TextTop,
                                TextWidth);
        PageList_DrawFooter("*: OK");
        return tapped & PadBit::MenuConfirm;
    }
    const i32 first = PageList_FirstVisible(b.row, count, VisibleRows);
    for (i32 i = first; i < first + VisibleRows && i < count; ++i) {
        const BackupInfo& backup = b.all[std::size_t(i)];
        const i32 y = Top + Step * (i - first);
        PageList_DrawLabel(timeText(backup).c_str(), y, i == b.row);
        PageList_DrawValue(kindText(backup), y);
        if (i == b.row) PageList_DrawBar(y);
    }
    drawContents(chosen(), ContentsLine);
    PageList_DrawFooter(isScheduled(chosen()) ? "*: DO NOT RESTORE   ^: BACK" : "*: RESTORE   ^: BACK");
    PageList_Move(b.row, count, tapped);
    if (!(tapped & PadBit::MenuConfirm)) return false;
    if (isScheduled(chosen())) {
        unschedule();
    } else {
        b.page = Page::Restore;
        play(Sound::MenuChoose);
    }
    return false;
}

// ---- the way back

bool isUnderSteam() {
    const char* const id = std::getenv("SteamGameId");
    return id && Steam_ParseGameId(id);
}

// Comes back only when the program could not start anew.
void restart() {
    Window_SavePlacement();
    ConfigIni_Save();
    Solo_ShutdownAll();
    RoomLink_ReleasePrimaryLock();
    if (!App_Relaunch()) {
        RoomLink_AcquirePrimaryLock();
        return showMessage(NotRestarted);
    }
    std::printf("[VEK Native] restarting to restore backup %s\n", s_backups.scheduled.c_str());
    std::fflush(stdout);
    ApSession_Teardown();
    App_Shutdown();
    std::exit(0);
}

void restoreChosen() {
    play(Sound::MenuChoose);
    if (!Backup_RequestRestore(chosen().name)) return showMessage(NotPrepared);
    s_backups.scheduled = chosen().name;
    if (isUnderSteam()) return showMessage(ThroughSteam);
    restart();
}

void runRestore(u32 tapped) {
    const std::string text = isUnderSteam() ? "It is loaded the next time the game starts. What you have now is backed up first."
                                            : "The game restarts and loads it. What you have now is backed up first.";
    UiText_DrawClipped(timeText(chosen()), {PageRow::Middle, 60, 464, Font::Small, TextColour::White | TextColour::AlignCentre});
    UiText_DrawWrappedBlock(text.c_str(), PageRow::Middle, TextTop, TextWidth);
    PageList_DrawFooter("*: RESTORE   ^: CANCEL");
    if (tapped & PadBit::MenuConfirm) {
        restoreChosen();
    } else if (tapped & PadBit::MenuBack) {
        s_backups.page = Page::List;
        play(Sound::MenuBack);
    }
}

void runMessage(u32 tapped) {
    UiText_DrawWrappedBlock(s_backups.message, PageRow::Middle, TextTop, TextWidth);
    PageList_DrawFooter("*: OK");
    if (!(tapped & (PadBit::MenuConfirm | PadBit::MenuBack))) return;
    s_backups.page = Page::List;
    play(Sound::MenuChoose);
}
}  // namespace

void BackupsPage_Open() {
    constexpr std::size_t Most = 64;
    s_backups = {.all = Backup_ListInfo(Most), .scheduled = Backup_ReadPendingRestore()};
}

bool BackupsPage_Frame(u32 tapped) {
    Menu_DrawCentredLines(s_backups.page == Page::Restore ? "Restore Backup" : "Backups", Game().drawBuffer->menuOtEntry);
    switch (s_backups.page) {
    case Page::List: return runList(tapped);
    case Page::Restore: runRestore(tapped); break;
    case Page::Message: runMessage(tapped); break;
    }
    return false;
}
