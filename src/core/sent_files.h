// Copies files that others may have sent, with limits, and without links that could bring in a private file of the player.
#pragma once
#include "core/files.h"

const char* SentFile_Fault(const std::string& path, std::size_t largest);                    // why a file is refused, like "is too large"; null: accepted
bool SentFile_CopyNew(const std::string& from, const std::string& to, std::size_t largest);  // fails if `to` exists

// Limits the disk space that one backup or one copy of a folder may take.
class SentLimit {
public:
    explicit SentLimit(u64 bytes) : m_left(bytes) {}
    bool take(const std::string& file);  // false: the file doesn't fit into the space that is left

private:
    u64 m_left;
};
// Copies files and folders whose names `isOurs` accepts. False: the copy may be incomplete.
bool SentFolder_Copy(const std::string& from, const std::string& to, std::size_t largest, SentLimit& limit, bool (*isOurs)(std::string_view name));
