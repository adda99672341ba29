// The only way in which an update touches the disk. Tests put their own disk in its place: one that is full, or one that dies in the middle.
#pragma once
#include "core/digest.h"
#include <string>
#include <vector>

class UpdateFileOps {
public:
    virtual ~UpdateFileOps() = default;
    virtual bool write(const std::string& path, Bytes data);  // on the disk when it returns; after a failure a part of it may stay
    virtual bool read(const std::string& path, std::size_t limit, std::vector<u8>& data);
    virtual bool rename(const std::string& from, const std::string& to);   // file or folder; never replaces anything
    virtual bool replace(const std::string& from, const std::string& to);  // a file: at every moment there is the old one or the new one
    virtual bool link(const std::string& from, const std::string& to);     // a second name for a file; not every file system has that
    virtual bool copy(const std::string& from, const std::string& to);
    virtual bool removeFile(const std::string& path);  // true also when there is none, as in removeTree
    virtual bool removeTree(const std::string& path);  // removes links, never follows them
    virtual bool exists(const std::string& path);      // also when it can't be looked at
    virtual bool isLink(const std::string& path);
    virtual bool makeFolder(const std::string& path);  // true also when the name is taken
    virtual bool makeExecutable(const std::string& path);

    bool hasDigest(const std::string& path, std::string_view sha256);  // false when it can't be read
    std::string digestOf(const std::string& path);                     // empty when it can't be read
    std::vector<std::string> readLines(const std::string& path);       // without their ends; none when it can't be read
    bool writeText(const std::string& path, std::string_view text);    // replaces the old file, whole or not at all
};
std::vector<std::string> UpdateFiles_SplitLines(std::string_view text);

inline constexpr std::size_t MostUpdateList = 8 << 20;       // bytes of a list that names every file of an update
inline constexpr std::size_t MostInstalledFile = 512 << 20;  // a build from the sources is larger than a released one
