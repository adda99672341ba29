#include "psx/disc/progress_folder.h"

#include "core/files.h"
#include "psx/disc/assets.h"
#include "psx/disc/disc_image.h"

#include <filesystem>

static constexpr const char* Apart = "test-disc";

// True if the game plays from the test disc that `run` makes, and not from loose files.
static bool isTestDisc() {
    const DiscImage& disc = Disc_Current();
    return disc.isTestDisc && std::filesystem::path(disc.path).filename() == "testdisc.bin" && !File_IsRegular(Assets_JoinPath("BIGFILE.BIG"));
}

std::string Progress_Folder(const std::string& name) { return isTestDisc() ? Path_Join(Apart, name) : name; }

std::string Progress_FolderOfOtherDisc(const std::string& name) { return isTestDisc() ? name : Path_Join(Apart, name); }
