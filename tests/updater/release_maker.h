// Makes releases of the program for tests of the updater.
#pragma once
#include "core/digest.h"
#include <string>
#include <vector>

struct ArchiveMember {
    std::string name, data;
    char type = '0';  // type byte of the tar format: '0' for a file, '5' for a folder
    int mode = 0644;
};
using ArchiveMembers = std::vector<ArchiveMember>;

std::string Make_Tar(const ArchiveMembers& members);  // includes the two empty blocks at the end
std::string Make_Gzip(const std::string& data);
std::string Make_Deflated(const std::string& data);

struct ZipMember {
    std::string name, data;
    bool isDeflated = false;
    unsigned unixMode = 0100644;
};
std::string Make_Zip(const std::vector<ZipMember>& members, const std::string& comment = "");

struct SigningKey {
    std::string seed = "vek test key for signed updates!", id = "vek test";
    std::string publicText() const;
    std::string sign(const std::string& message) const;
    std::string signatureFile(const std::string& message, const std::string& comment = "made by the tests", bool isOfDigest = false) const;
};
std::string Make_Base64(const std::string& bytes);
std::string Make_Manifest(const std::string& tag, const std::string& archive);  // contains the same digest for every platform
std::string Make_LatestAnswer(const std::string& tag);
