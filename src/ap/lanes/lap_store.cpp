/*
 * Keeps the lap files in one folder, where the name of each holds a level and a number. Listing
 * accepts only names that the program itself would form, and both the search for a free number and
 * the scan for matching laps build on that list. Storing takes a number above the highest in use
 * while there is one and doesn't replace existing files. The scan reads only the head of each
 * file, so the laps have to be loaded separately from the path.
 */
#include "ap/lanes/lap_store.h"

#include "core/files.h"
#include "core/ids/level.h"
#include "core/log.h"
#include "core/settings.h"
#include "core/text.h"
#include "platform/plat.h"
#include "psx/disc/progress_folder.h"

#include <algorithm>
#include <charconv>
#include <cstdio>
#include <memory>

namespace {
constexpr std::size_t HeadBytes = 128;

using FilePtr = std::unique_ptr<std::FILE, int (*)(std::FILE*)>;

// Takes `before` and the number after it off the front of `text`, so calls can be chained:
// "navpath-12-003.navlap" gives 12, then 3. A minus sign would be parsed, hence the check for
// negative numbers.
std::optional<i32> numberAt(std::string_view& text, std::string_view before) {
    if (!text.starts_with(before)) return {};
    text.remove_prefix(before.size());
    i32 number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || number < 0) return {};
    text.remove_prefix(std::size_t(end - text.data()));
    return number;
}

// Level and number from the name of a lap file. Empty unless the name is exactly what `LapFileName::path` makes of them.
std::optional<LapFileName> parseName(const std::string& name) {
    std::string_view rest = name;
    const auto level = numberAt(rest, "navpath-"), number = level ? numberAt(rest, "-") : std::nullopt;
    if (!number || *level >= ids::ApTrackCount || *number < 1 || *number > MostLapFiles) return {};
    const LapFileName file{*level, *number};
    // Forming the name again rejects what the parser lets through, such as "navpath-12-3.navlap"
    // without the leading zeros, or another ending.
    return file.path() == Path_Join(LapFolder(), name) ? std::optional(file) : std::nullopt;
}

std::vector<LapFileName> listFiles() {
    std::vector<PlatEntry> entries;
    std::vector<LapFileName> files;
    Plat_ListDir(LapFolder(), entries);
    for (const PlatEntry& entry : entries)
        if (const auto file = parseName(entry.name)) files.push_back(*file);
    // Makes the order of the pool independent of the order in which the system lists the folder.
    std::ranges::sort(files, {}, [](const LapFileName& file) { return std::pair(file.level, file.number); });
    return files;
}

LapFileResult readHead(const std::string& path, LapFile& out) {
    const FilePtr file(Plat_OpenPlain(path), std::fclose);
    if (!file || std::fseek(file.get(), 0, SEEK_END)) return LapFileResult::NoBuffer;
    const long size = std::ftell(file.get());
    u8 start[HeadBytes];
    if (size < 0 || std::fseek(file.get(), 0, SEEK_SET)) return LapFileResult::NoBuffer;
    // A file shorter than the buffer is passed on with the number of bytes really read.
    return LapFile_ReadHead({start, std::fread(start, 1, sizeof start, file.get())}, std::size_t(size), out);
}

const char* originOf(const LapTrack& track) { return track.isCustom ? "(custom track)" : "(retail)"; }
}  // namespace

const std::string& LapFolder() {
    // Determined at the first call and kept until the program ends, so the reference stays valid.
    static const std::string folder = Progress_Folder("ap-navpaths");
    return folder;
}

std::string LapFileName::path() const {
    char text[64];
    std::snprintf(text, sizeof text, "%s/navpath-%d-%03u.navlap", LapFolder().c_str(), level, u32(number));
    return text;
}

// Returns the highest number in use, not how many files there are: with files 1, 2 and 5 it is 5,
// and 0 means none.
i32 NavRec_CountLapFiles(i32 level) {
    i32 highest = 0;
    for (const LapFileName& file : listFiles())
        if (file.level == level) highest = std::max(highest, file.number);
    return highest;
}

LapFileResult NavRec_LoadFile(const std::string& path, LapFile& out) {
    FileError error = FileError::None;
    const auto data = File_ReadWhole(path, LapFile::Largest, &error);
    if (error == FileError::TooLarge) ApLog_Print("[AP NAVREC] load: \"%s\" is larger than any valid container\n", path.c_str());
    // A file that can't be read and one above the size limit both give `NoBuffer`; only the latter
    // is logged here.
    return data ? LapFile_Read(*data, out) : LapFileResult::NoBuffer;
}

std::string NavRec_StoreFile(i32 level, Bytes data) {
    // The number 1 is arbitrary here: only the folder part of the path matters.
    if (!Dir_CreateParents(LapFileName{level, 1}.path())) {
        ApLog_Print("[AP NAVREC] cannot create the directory \"%s\"; nothing saved\n", LapFolder().c_str());
        return {};
    }
    const i32 highest = NavRec_CountLapFiles(level);
    // If the last number is in use, the search begins at 1, since deleted files leave free numbers.
    for (LapFileName name{level, highest < MostLapFiles ? highest + 1 : 1}; name.number <= MostLapFiles; ++name.number) {
        if (File_WriteNew(name.path(), data) == FileError::None) return name.path();
        // A number that is in use after all only moves the search on; any other error ends it.
        // `errno` has to be read before another call can change it.
        if (errno == EEXIST) continue;
        ApLog_Print("[AP NAVREC] short write to \"%s\"; the file is not usable\n", name.path().c_str());
        return {};
    }
    ApLog_Print("[AP NAVREC] no free slot for level %d under \"%s\" (cap %d); nothing saved\n", level, LapFolder().c_str(), MostLapFiles);
    return {};
}

LapPool NavRec_ScanPool(const LapTrack& track, const std::optional<std::string>& driver) {
    LapPool pool;
    for (const LapFileName& name : listFiles()) {
        // For a track of the disc the level in the name decides, and other files aren't even
        // counted. A custom track is known by uuid and revision, so every file has to be opened.
        if (!track.isCustom && name.level != track.level) continue;
        ++pool.files;
        LapFile file;
        const std::string path = name.path();
        const LapFileResult result = readHead(path, file);
        if (result != LapFileResult::Ok)
            ApLog_Print("[AP NAVREC] pool: skipping \"%s\": %s\n", path.c_str(), LapFileResult_Text(result));
        else if (!file.track.matches(track))
            ApLog_Print("[AP NAVREC] pool: skipping \"%s\": level %d %s, this load is level %d %s\n", path.c_str(), file.track.level, originOf(file.track),
                        track.level, originOf(track));
        else if (!driver || file.driver == *driver) {
            // Each counted file ends up either here or in `skipped`. Without a `driver` all
            // drivers match; files of another driver are skipped without a message.
            pool.entries.push_back({name, file.driver});
            continue;
        }
        ++pool.skipped;
    }
    return pool;
}

std::string NavRec_FormatTrackIdentity(const LapTrack& track) {
    if (!track.isCustom) return "retail";
    std::string text = "custom ";
    for (std::size_t i = 0; i < track.uuid.size(); ++i) {
        char digits[4];
        // Dashes before bytes 4, 6, 8 and 10 give the usual uuid groups of 8, 4, 4, 4 and 12
        // digits. The buffer just holds a dash, two digits and the final zero.
        std::snprintf(digits, sizeof digits, "%s%02x", i == 4 || i == 6 || i == 8 || i == 10 ? "-" : "", track.uuid[i]);
        text += digits;
    }
    return text + " rev " + std::to_string(track.revision);
}

// Falls back to the slot name if nothing printable is left of the player's own. `arm` asks once,
// so a changed name counts only when recording is armed again.
std::string NavRec_DriverName() {
    const std::string own = Str_SanitisePrintable24(g_settings.navDriverName);
    return own.empty() ? Str_SanitisePrintable24(g_settings.slot) : own;
}
