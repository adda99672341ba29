// All disk operations of an update. Tests replace them by a disk on which one operation fails, or on which the program is killed.
#pragma once
#include "core/digest.h"
#include <optional>
#include <string>
#include <vector>

class UpdateFileOps {
public:
    virtual ~UpdateFileOps() = default;
    virtual bool write(const std::string& path, Bytes data);  // replaces the old file completely or not at all
    virtual std::optional<std::vector<u8>> read(const std::string& path, std::size_t limit);
    virtual bool rename(const std::string& from, const std::string& to);  // for files and folders; false if `to` exists
    // for a file; replaces `to` in one step, so that at every moment it has either its old or its new content
    virtual bool replace(const std::string& from, const std::string& to);
    virtual bool link(const std::string& from, const std::string& to);  // gives a file a second name, a hard link; some file systems can't do that
    virtual bool copy(const std::string& from, const std::string& to);
    virtual bool removeFile(const std::string& path);  // true: nothing has this path any more. What can't be deleted, for example a folder, is renamed
    virtual bool removeTree(const std::string& path);  // the same for a folder and all that is in it; removes links without following them
    virtual bool exists(const std::string& path);      // also true if the path can't be examined
    virtual bool isLink(const std::string& path);
    virtual bool makeFoldersOf(const std::string& file);
    virtual bool makeExecutable(const std::string& path);

    bool hasDigest(const std::string& path, std::string_view sha256);  // sha256: 64 lower-case digits; false also if the file can't be read
    std::string digestOf(const std::string& path);                     // SHA-256 as 64 lower-case digits; empty if the file can't be read
    std::vector<std::string> readLines(const std::string& path);       // without line ends; empty if the file can't be read
};

inline constexpr const char* UnfinishedWrite = ".tmp";  // usual ending of the temporary file that a write leaves if the program is killed
inline constexpr std::size_t MostUpdateList = 8 << 20;  // largest size, in bytes, of a list with every file of an update
// largest size, in bytes, of an installed file; builds from the sources are larger than released ones
inline constexpr std::size_t MostInstalledFile = 512 << 20;
