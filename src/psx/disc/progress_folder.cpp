#include "psx/disc/progress_folder.h"

#include "core/files.h"
#include "psx/disc/disc.h"

#include <filesystem>

static constexpr const char* Apart = "test-disc";

static bool isTestDisc() { return std::filesystem::path(Disc_CurrentPath()).filename() == "testdisc.bin"; }

std::string Progress_Folder(const std::string& name) { return isTestDisc() ? Path_Join(Apart, name) : name; }

bool Progress_IsRoomOfOtherDisc(const std::string& soloRoomId) {
    constexpr std::size_t LongestFile = 65536;
    const std::string rooms = "memcards/slot0/BASCUS-90817-SLOTS.ap.json";
    FileError error = FileError::None;
    const auto file = File_ReadWhole(isTestDisc() ? rooms : Path_Join(Apart, rooms), LongestFile, &error);
    if (!file) return error != FileError::Missing;  // nobody knows what is in it
    return std::string(file->begin(), file->end()).find(soloRoomId) != std::string::npos;
}
