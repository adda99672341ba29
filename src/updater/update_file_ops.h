// The disk operations of an update, which tests can replace.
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
    // for a file; at every moment `to` has either its old or its new content
    virtual bool replace(const std::string& from, const std::string& to);
    virtual bool link(const std::string& from, const std::string& to);  // makes a hard link; some file systems can't do that
    virtual bool copy(const std::string& from, const std::string& to);
    virtual bool removeFile(const std::string& path);  // true: nothing has this path any more; a file that can't be deleted is renamed
    virtual bool removeTree(const std::string& path);  // for a folder; removes links without following them
    virtual bool exists(const std::string& path);      // also true if the path can't be examined
    virtual bool isLink(const std::string& path);
    virtual bool makeFoldersOf(const std::string& file);
    virtual bool makeExecutable(const std::string& path);

    bool hasDigest(const std::string& path, std::string_view sha256);  // false also if the file can't be read
    std::string digestOf(const std::string& path);                     // empty if the file can't be read
    std::vector<std::string> readLines(const std::string& path);       // empty if the file can't be read
};

inline constexpr const char* UnfinishedWrite = ".tmp";  // usual ending of the temporary file that a killed write leaves
inline constexpr std::size_t MostUpdateList = 8 << 20;  // largest size, in bytes, of the journal and of other lists of an update's files
// in bytes; larger than `MostUpdateFile`, since a program that was built from the sources is larger than a released one
inline constexpr std::size_t MostInstalledFile = 512 << 20;
