// What others may have sent, as folders of saves and recorded runs, is read and copied this way: real files only, never what a link leads to, and none
// that is larger than its kind can be.
#pragma once
#include "core/files.h"

std::optional<std::vector<u8>> SentFile_Read(const std::string& path, std::size_t largest);
const char* SentFile_Fault(const std::string& path, std::size_t largest);  // what SentFile_Read has against it, to be read behind its name; null: nothing
bool SentFile_CopyNew(const std::string& from, const std::string& to, std::size_t largest);  // whole or not at all; never replaces a file

// How much of the disk the copies of one sender's files may take.
class SentRoom {
public:
    explicit SentRoom(u64 bytes) : m_left(bytes) {}
    bool take(const std::string& file);  // false: there is no room for it

private:
    u64 m_left;
};
// The files of a folder and of all folders in it. What is none is left out; the folder itself may be a link. False: it was not copied to its end.
bool SentFolder_Copy(const std::string& from, const std::string& to, std::size_t largest, SentRoom& room);
