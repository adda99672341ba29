#include "psx/disc/progress_folder.h"

#include "core/files.h"
#include "psx/disc/disc.h"

#include <filesystem>

static constexpr const char* Apart = "test-disc";

static bool isTestDisc() { return std::filesystem::path(Disc_CurrentPath()).filename() == "testdisc.bin"; }

std::string Progress_Folder(const std::string& name) { return isTestDisc() ? Path_Join(Apart, name) : name; }

std::string Progress_FolderOfOtherDisc(const std::string& name) { return isTestDisc() ? name : Path_Join(Apart, name); }
