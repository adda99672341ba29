// Makes small images of the game's disc for tests of the import.
#pragma once
#include "tests/tracks/vcdiff/patch_encoder.h"
#include <map>

struct SmallDisc {
    std::vector<ByteString> archive;          // files in BIGFILE.BIG, by number
    std::map<std::string, ByteString> files;  // the disc's other files, like "NAME" or "FOLDER/NAME"
    bool hasFoldersLast = false;              // true: a scan reads the files before it knows their names

    ByteString image() const;
    void save(const std::string& path) const;
};
ByteString SmallDisc_Patch(const SmallDisc& from, const SmallDisc& to);
// made quickly, since changed parts are stored completely; for discs of the same size
ByteString DiscPatch_Between(const ByteString& from, const ByteString& to);
void SmallDisc_Write(const std::string& path, const ByteString& bytes);
ByteString SmallDisc_Compact(const ByteString& level);  // converts the level's list of pointers to the compact form that some patched discs have
