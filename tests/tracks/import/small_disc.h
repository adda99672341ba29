// A small raw disc with an archive and files of a test's choice, and patches that lead from one to another.
#pragma once
#include "tests/tracks/vcdiff/patch_encoder.h"
#include <map>

struct SmallDisc {
    std::vector<ByteString> archive;          // its entries, each from a new sector on
    std::map<std::string, ByteString> files;  // "NAME" or "FOLDER/NAME"
    bool hasFoldersLast = false;              // behind all that they name

    ByteString image() const;
    void save(const std::string& path) const;
};
ByteString SmallDisc_Patch(const SmallDisc& from, const SmallDisc& to);
ByteString DiscPatch_Between(const ByteString& from, const ByteString& to);  // of large discs of the same size: what differs is stored whole
void SmallDisc_Write(const std::string& path, const ByteString& bytes);
ByteString SmallDisc_Compact(const ByteString& level);  // the same level with a compact pointer map
