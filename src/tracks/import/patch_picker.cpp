#include "tracks/import/patch_picker.h"

#include "core/file_dialog.h"

static constexpr std::size_t PathLimit = 4096;
static std::shared_ptr<const PickedFile> s_pick;

bool PatchPicker_Start() {
    if (s_pick) return false;
    s_pick = FileDialog_Open("xdelta patches", "xdelta;vcdiff");
    return true;
}

void PatchPicker_Cancel() { s_pick.reset(); }

PatchPick PatchPicker_Poll(std::string& path) {
    if (!s_pick) return PatchPick::Idle;
    if (!s_pick->isDone()) return PatchPick::Waiting;
    std::string picked = s_pick->path();
    s_pick.reset();
    if (picked.empty() || picked.size() >= PathLimit) return PatchPick::Nothing;
    path = std::move(picked);
    return PatchPick::Picked;
}
