// Copies files that others may have sent, such as folders of saves and recorded runs. Refuses files that are too large for their kind, and links that could
// bring a private file of the player into the copy.
#pragma once
#include "core/files.h"

const char* SentFile_Fault(const std::string& path, std::size_t largest);                    // why a file is refused, like "is too large"; null: accepted
bool SentFile_CopyNew(const std::string& from, const std::string& to, std::size_t largest);  // never replaces a file; false: nothing was copied

// Limits the disk space that one backup or one copy of a folder may take.
class SentLimit {
public:
    explicit SentLimit(u64 bytes) : m_left(bytes) {}
    bool take(const std::string& file);  // takes space for the file off what is left; false: the file doesn't fit, and nothing is taken off

private:
    u64 m_left;
};
// Copies a folder, but only the files and folders in it for whose names `isOurs` is true. Returns false if one of them is missing in the copy.
bool SentFolder_Copy(const std::string& from, const std::string& to, std::size_t largest, SentLimit& limit, bool (*isOurs)(std::string_view name));
