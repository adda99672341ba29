/*
 * Holds at most one file dialog in `s_pick`: a new one may replace it once it is done, and taking
 * the path empties it, so a second take gives an empty text.
 */
#include "solo/file_picker.h"
#include "core/file_dialog.h"

#include <utility>

static std::shared_ptr<const PickedFile> s_pick;

bool Solo_PickFile(bool isRoom) {
    if (s_pick && !s_pick->isDone()) return false;
    s_pick = isRoom ? FileDialog_Open("Archipelago room", "zip;archipelago") : FileDialog_Open("Player YAML", "yaml;yml");
    return true;
}

bool Solo_HasPickEnded() { return s_pick && s_pick->isDone(); }
bool Solo_HasPickFailed() { return s_pick && s_pick->hasFailed(); }
std::string Solo_TakePickedFile() { return Solo_HasPickEnded() ? std::exchange(s_pick, nullptr)->path() : ""; }
