/*
 * Holds the one file dialog that is open for the import, and hands its result over a single time
 * when polled.
 */
#include "tracks/import/patch_picker.h"

#include "core/file_dialog.h"

#include <utility>

static constexpr std::size_t PathLimit = 4096;
static std::shared_ptr<const PickedFile> s_pick;

void PatchPicker_Start() { s_pick = FileDialog_Open("xdelta patches", "xdelta;vcdiff"); }

void PatchPicker_Cancel() { s_pick.reset(); }

PatchPick PatchPicker_Poll(std::string& path) {
    if (!s_pick) return PatchPick::Idle;
    if (!s_pick->isDone()) return PatchPick::Waiting;
    // Taking the pick out first makes the next poll return `Idle`, whatever the result was. `path`
    // is written only for `Picked`.
    const auto pick = std::exchange(s_pick, nullptr);
    std::string picked = pick->path();
    if (pick->hasFailed()) return PatchPick::NoDialog;
    if (picked.empty() || picked.size() >= PathLimit) return PatchPick::Nothing;
    path = std::move(picked);
    return PatchPick::Picked;
}
