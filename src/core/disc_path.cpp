/*
 * Stores one path in a small text file and reads it back. Both directions share faultOf, so a path
 * that reading would reject is refused when saving. Faults are logged, and the caller gets an
 * empty path or false; a missing file is normal and isn't logged.
 */
#include "core/disc_path.h"

#include "core/files.h"
#include "core/log.h"
#include "core/text.h"
#include <algorithm>
#include <cstdio>

// The file may be larger than the path, which leaves room for a byte order mark and line ends.
static constexpr std::size_t PathLimit = 1024, FileLimit = 1040;
static constexpr std::string_view ByteOrderMark = "\xEF\xBB\xBF", LineEnd = "\t\n\r ", WhiteSpace = " \t\n\v\f\r";

// The path must not be empty, since its first and last characters are read.
static const char* faultOf(std::string_view path) {  // why the file can't keep this path; null if it can
    const auto isControl = [](char c) { return static_cast<unsigned char>(c) < 32 || c == 127; };
    if (path.size() >= PathLimit) return "longer than the maximum path length";
    if (std::any_of(path.begin(), path.end(), isControl)) return "contains a control character";
    if (!Utf8_IsValid(path)) return "is not valid UTF-8";
    const bool hasSpaces = WhiteSpace.find(path.front()) != path.npos || WhiteSpace.find(path.back()) != path.npos;
    return hasSpaces ? "has leading or trailing whitespace the store file cannot keep" : nullptr;
}

static std::string ignore(const char* why) {
    NativeLog_PrintError("[VEK Native] remembered disc path ignored: %s\n", why);
    return {};
}

std::string DiscPath_ReadRemembered(const char* file) {
    FileError error;
    const auto data = File_ReadWhole(file, FileLimit, &error);
    if (error == FileError::Missing) return {};
    if (error == FileError::TooLarge) return ignore("longer than the maximum path length");
    if (!data) return ignore("the file could not be read");
    std::string_view path(reinterpret_cast<const char*>(data->data()), data->size());
    if (path.starts_with(ByteOrderMark)) path.remove_prefix(ByteOrderMark.size());
    // If the file holds only line ends and spaces, find_last_not_of returns npos, and npos + 1
    // wraps to 0, which leaves an empty path.
    path = path.substr(0, path.find_last_not_of(LineEnd) + 1);
    if (path.empty()) return ignore("the file is empty");
    if (path.find('\0') != path.npos) return ignore("it contains an embedded NUL byte");
    const char* fault = faultOf(path);
    return fault ? ignore(fault) : std::string(path);
}

static bool refuse(const char* why) {
    NativeLog_PrintError("[VEK Native] disc path not saved: %s\n", why);
    return false;
}

// An empty path skips the checks and is stored as a lone line end, which reads back as no path.
bool DiscPath_Save(const std::string& path, const char* file) {
    const char* fault = path.empty() ? nullptr : faultOf(path);
    if (fault) return refuse(fault);
    std::string name;
    std::FILE* out = File_CreateTempUnique(file, name);
    if (!out) return refuse("no temporary file could be created");
    const std::string text = path + '\n';
    // The data is committed before the temporary file takes the old one's place, so a failed write
    // leaves the remembered path as it was.
    const bool isWritten = std::fwrite(text.data(), 1, text.size(), out) == text.size() && Plat_Commit(out);
    // Closed even after a failed write, so that the handle is released before the file is replaced
    // or removed.
    const bool isClosed = std::fclose(out) == 0;
    if (isWritten && isClosed && Plat_Replace(name, file)) return true;
    Plat_Remove(name);
    return refuse(!isWritten  ? "the temporary file could not be written"
                  : !isClosed ? "the temporary file could not be closed"
                              : "the temporary file could not be put in place");
}
