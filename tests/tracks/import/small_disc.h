// A small raw disc with an archive and files that the test chooses, and patches between such discs.
#pragma once
#include "tests/tracks/vcdiff/patch_encoder.h"
#include <map>

struct SmallDisc {
    std::vector<ByteString> archive;          // entries of the archive; each begins at a new sector
    std::map<std::string, ByteString> files;  // names like "NAME" or "FOLDER/NAME"
    bool hasFoldersLast = false;              // folders are stored after the files that they name

    ByteString image() const;
    void save(const std::string& path) const;
};
ByteString SmallDisc_Patch(const SmallDisc& from, const SmallDisc& to);
// a patch that is made quickly, because changed parts are stored completely; only for discs of the same size
ByteString DiscPatch_Between(const ByteString& from, const ByteString& to);
void SmallDisc_Write(const std::string& path, const ByteString& bytes);
ByteString SmallDisc_Compact(const ByteString& level);  // converts the level's pointer map to the compact form
