// Copies files that others may have sent, such as folders of saves and recorded runs: none that is larger than its kind can be, and no target of a link through
// which the game wouldn't write.
#pragma once
#include "core/files.h"

const char* SentFile_Fault(const std::string& path, std::size_t largest);  // why a file is refused, for a text behind its name; null: accepted
bool SentFile_CopyNew(const std::string& from, const std::string& to, std::size_t largest);  // the whole file or nothing; never replaces a file

// Limits the disk space that one backup or one copy of a folder may take.
class SentLimit {
public:
    explicit SentLimit(u64 bytes) : m_left(bytes) {}
    bool take(const std::string& file);  // false: the file doesn't fit

private:
    u64 m_left;
};
// Copies a folder with all folders in it. The folder itself may be a link, and one that others have sent: so only what bears a name of the game's own is
// copied. False if anything with such a name is missing in the copy.
bool SentFolder_Copy(const std::string& from, const std::string& to, std::size_t largest, SentLimit& limit, bool (*isOurs)(std::string_view name));
