/*
 * Lists the kept backups and leads the player through restoring one. A choice passes through one
 * or two questions before restore schedules the backup and restarts the program, or tells the
 * player to do so. BackupsPage_Open fills s_backups once, and the rows and questions hold
 * references to its elements. The list must therefore stay unchanged while these pages are open.
 */
#include "menu/pages/backups_page.h"

#include "menu/page.h"
#include "menu/pages/program_restart.h"
#include "states/backup.h"

#include <cstdio>

namespace {
constexpr const char *ListTitle = "Backups", *RestoreTitle = "Restore Backup";
constexpr const char* NotPrepared = "The restore could not be prepared. Nothing was changed.";
constexpr const char* ThroughSteam = "Quit the game and start it again from Steam to load the backup.";
constexpr const char* NotRestarted = "The game could not start again by itself. Quit and start it again to load the backup.";

struct {
    std::vector<BackupInfo> all;
    std::string scheduled;  // name of the backup that the next start restores; empty: none
} s_backups;

bool isScheduled(const BackupInfo& backup) { return backup.name == s_backups.scheduled; }

std::string timeText(const BackupInfo& backup) {
    constexpr const char* Months[] = {"JAN", "FEB", "MAR", "APR", "MAY", "JUN", "JUL", "AUG", "SEP", "OCT", "NOV", "DEC"};
    char text[48];
    // Month 2, day 5 at 9:07 gives "MAR 5 09:07". The remainder keeps the index inside the table
    // for any month that isn't negative.
    std::snprintf(text, sizeof text, "%s %d %02d:%02d", Months[backup.time.tm_mon % 12], backup.time.tm_mday, backup.time.tm_hour, backup.time.tm_min);
    return text;
}

const char* kindText(const BackupInfo& backup) {
    // Being scheduled matters more to the player than why the backup was made, so it is checked
    // first.
    if (isScheduled(backup)) return "AT NEXT START";
    switch (backup.reason) {
    case BackupReason::Play: return "WHILE PLAYING";
    case BackupReason::BeforeRestore: return "BEFORE A RESTORE";
    default: return "GAME START";
    }
}

// Saves with two other files give "SAVE AND 2 PLAY SOLO SEEDS", one other file alone "HOLDS 1 PLAY
// SOLO SEED". A backup of saves only gets no hint.
std::string contentsText(const BackupInfo& backup) {
    if (!backup.otherFiles) return "";
    return (backup.cardFiles ? "SAVE AND " : "HOLDS ") + std::to_string(backup.otherFiles) + " PLAY SOLO " + (backup.otherFiles == 1 ? "SEED" : "SEEDS");
}

// Only returns if the program could not be started again.
void restart() {
    const std::string log = "[VEK Native] restarting to restore backup " + s_backups.scheduled + '\n';
    Restart_Program(App_Relaunch, log.c_str());
    // The restore stays scheduled, so starting the game by hand is enough.
    Page_Tell(ListTitle, NotRestarted);
}

void restore(const BackupInfo& backup, RestoredParts parts) {
    // The question closes first, so that each message below appears directly over the list. The
    // backup lives in s_backups and outlasts the page.
    Page_Close();
    if (!Backup_RequestRestore(backup.name, parts)) return Page_Tell(ListTitle, NotPrepared);
    // Set only after the request has succeeded. From the next frame the list marks this backup,
    // and restart names it in the log.
    s_backups.scheduled = backup.name;
    if (Restart_IsThroughSteam()) return Page_Tell(ListTitle, ThroughSteam);
    restart();
}

void askToRestore(const BackupInfo& backup, RestoredParts parts) {
    Page_Open([&backup, parts] {
        Page page = {.title = RestoreTitle, .footer = "*: RESTORE   ^: CANCEL"};
        page.text = Restart_IsThroughSteam() ? "It is loaded the next time the game starts. What you have now is backed up first."
                                             : "The game restarts and loads it. What you have now is backed up first.";
        // The only row repeats time and kind, so the player sees which backup is about to be
        // loaded.
        page.rows = {{.label = timeText(backup), .value = kindText(backup), .choose = [&backup, parts] { restore(backup, parts); }}};
        return page;
    });
}

// Players may only want their saved games back, and keep their newer progress in the seeds.
void askForSeeds(const BackupInfo& backup) {
    Page_Open([&backup] {
        const auto answer = [&backup](const char* label, const char* footer, RestoredParts parts) -> PageRow {
            const auto goOn = [&backup, parts] {
                // The next question replaces this one, so going back from it leads to the list.
                Page_Close();
                askToRestore(backup, parts);
            };
            return {.label = label, .choose = goOn, .footer = footer};
        };
        const bool isOne = backup.otherFiles == 1;
        Page page = {.title = RestoreTitle, .centred = true};
        page.text = "This backup also holds " + std::to_string(backup.otherFiles) +
                    (isOne ? " Play Solo seed. Restore it, too?" : " Play Solo seeds. Restore them, too?");
        page.rows = {answer(isOne ? "Restore the seed" : "Restore the seeds", "*: RESTORE   ^: BACK", RestoredParts::Everything),
                     answer(isOne ? "Leave it as it is" : "Leave them as they are", "*: DO NOT RESTORE   ^: BACK", RestoredParts::CardsOnly)};
        return page;
    });
}

void choose(const BackupInfo& backup) {
    // The extra question makes sense only if there are both kinds of files to tell apart.
    // Otherwise Everything covers whichever kind there is.
    if (backup.cardFiles && backup.otherFiles) return askForSeeds(backup);
    askToRestore(backup, RestoredParts::Everything);
}

void unschedule() {
    Backup_CancelRestore();
    s_backups.scheduled.clear();
}

PageRow rowOf(const BackupInfo& backup) {
    PageRow row = {.label = timeText(backup), .value = kindText(backup), .hint = contentsText(backup), .choose = [&backup] { choose(backup); }};
    if (isScheduled(backup)) {
        // Confirm on the scheduled backup takes the schedule back and doesn't ask to restore it
        // again.
        row.choose = unschedule;
        row.footer = "*: DO NOT RESTORE   ^: BACK";
    }
    return row;
}

Page backups() {
    if (s_backups.all.empty())
        return {.title = ListTitle,
                .text = "No backups yet. One is kept each time the game starts, and every 15 minutes while you play.",
                .footer = "*: OK",
                .choose = Page_Close};
    Page page = {.title = ListTitle, .footer = "*: RESTORE   ^: BACK"};
    for (const BackupInfo& backup : s_backups.all) page.rows.push_back(rowOf(backup));
    return page;
}
}  // namespace

void BackupsPage_Open() {
    constexpr std::size_t Most = 64;
    // Replaces the whole list, which ends the life of all elements that earlier pages referred to.
    s_backups = {.all = Backup_ListInfo(Most), .scheduled = Backup_ReadPendingRestore()};
    Page_Open(backups);
}
