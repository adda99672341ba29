// The files in the archive of the patched disc, by their numbers: what the patch changed, and what it left as it was.
#pragma once
#include "tracks/import/patched_disc.h"

class ArchivePieces {
public:
    ArchivePieces(RetailDisc& retail, ImportScratch& scratch, const PatchedArchive& patched);
    std::vector<u8> read(u32 number) const;        // empty if there is no such file, or if the scan didn't keep it
    std::vector<u8> readListed(u32 number) const;  // also empty if the patched archive doesn't list the file
    bool isChanged(u32 number) const { return m_changed.contains(number); }

    std::map<u32, std::vector<u8>> added;  // a level and its textures from a file outside of the archive

private:
    RetailDisc& m_retail;
    ImportScratch& m_scratch;
    const PatchedArchive& m_patched;
    std::map<u32, CapturedEntry> m_changed;
};
