#include "states/replay_cards.h"

#include "core/log.h"
#include "core/notice.h"
#include "core/secret_text.h"
#include "core/text.h"
#include "game/engine/cards/card_driver.h"
#include "game/engine/cards/saved_games.h"
#include "game/engine/game_globals.h"
#include "psx/memcard/card_copies.h"
#include "psx/memcard/card_files.h"
#include "states/run_folders.h"

#include <utility>
#include <vector>

namespace {
// Names the memory cards of the recording, so that the next start finds the saved progress after a crash. Encrypted, so that a file from a stranger is ignored.
constexpr const char* RunningRecording = "debug/recording.txt";
std::string s_seed;  // folder of the cards that the run began with; empty without a run
std::string s_playback;

std::optional<std::vector<u8>> adventuresFile(const std::string& folder) {
    return File_ReadWhole(Path_Join(folder, std::string("slot0/") + SlotsSaveName), LargestCardFile);
}

bool isCardBusy() {
    const CardState& card = Card_State();
    return card.active.code > CardCode::Open || card.queued.code > CardCode::Open;
}

bool fail(const char* what, const std::string& path) {
    NativeLog_Print("[VEK Replay] failed to %s: %s\n", what, path.c_str());
    return false;
}

bool enter(const std::string& seed, const std::string& sandbox, const char* kind) {
    if (!MemCard_CloneFolder(seed, sandbox)) return fail((std::string("prepare ") + kind + " memcard sandbox").c_str(), sandbox);
    if (!MemCard_SetFolderOverride(sandbox)) return fail((std::string("enter ") + kind + " memcard sandbox").c_str(), sandbox);
    s_seed = seed;
    NativeLog_Print("[VEK Replay] memcard seed: %s\n", seed.c_str());
    NativeLog_Print("[VEK Replay] %s memcard sandbox: %s\n", kind, sandbox.c_str());
    return true;
}

// Makes the game use the cards in this folder, and returns their adventures; empty if unreadable.
std::vector<u8> adventuresIn(const std::string& folder) {
    std::vector<u8> data(SlotsDataSize);
    const bool isRead = MemCard_SetFolderOverride(folder) && MemCard_LoadSave(0, SlotsSaveName, data) == CardResult::Done;
    return isRead ? data : std::vector<u8>();
}

// If the player's own adventures differ from those that the run began with, the next save must not overwrite them.
void returnToOwnCards(const std::string& seed) {
    const std::vector<u8> before = adventuresIn(seed), now = adventuresIn("");
    if (now.empty() || now != before) MemCardFlow_ForgetFile();
}
}  // namespace

bool Replay_PrepareMemcardSandbox(const std::string& seed, const std::string& sandbox) {
    if (seed.empty() || sandbox.empty() || isCardBusy()) return false;
    if (!MemCard_CloneFolder(MemCard_Folder(), seed)) return fail("clone memcard seed into report", seed);
    File_WriteTextWhole(RunningRecording, Secret_Protect(MemCard_OwnFolder() + '\n' + seed + '\n' + sandbox + '\n', RunningRecording));
    return enter(seed, sandbox, "recording");
}

void Replay_KeepInterruptedProgress() {
    const std::vector<std::string> folders = Str_Lines(Secret_Unprotect(File_ReadText(RunningRecording, 4096), RunningRecording));
    if (folders.size() == 3 && folders[0] == MemCard_OwnFolder()) {
        const std::string own = Path_Join(folders[0], std::string("slot0/") + SlotsSaveName);
        const auto before = adventuresFile(folders[1]), saved = adventuresFile(folders[2]), now = adventuresFile(folders[0]);
        const bool isUnchanged = now == before && (now || Plat_Stat(own).kind == PlatKind::Missing);
        if (isUnchanged && saved && saved != now) {
            // `RunningRecording` stays, so the next start tries again
            if (!Dir_CreateParents(own) || File_WriteWhole(own, *saved) != FileError::None) return;
            Notice_Print("[VEK] The last recording was interrupted. What you saved in it is on your memory card now\n");
        }
    }
    File_Delete(RunningRecording);
}

bool Replay_EnterPlaybackSandbox(const std::string& seed, const std::string& sandbox) {
    if (seed.empty() || sandbox.empty() || isCardBusy() || !enter(seed, sandbox, "playback")) return false;
    s_playback = sandbox;
    return true;
}

void Replay_ReleaseMemcardSandbox() {
    RunFolders_Leave();
    File_Delete(RunningRecording);
    if (const std::string seed = std::exchange(s_seed, ""); !seed.empty()) returnToOwnCards(seed);
    const std::string playback = std::exchange(s_playback, "");
    if (!playback.empty() && !MemCard_RemoveSandbox(playback)) fail("remove playback memcard sandbox", playback);
}
