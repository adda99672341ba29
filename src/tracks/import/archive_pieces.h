// Files of a patched disc's archive, by their numbers.
#pragma once
#include "tracks/import/patched_disc.h"

class ArchivePieces {
public:
    ArchivePieces(RetailDisc& retail, ImportScratch& scratch, const PatchedArchive& patched);
    // Returns the file as the patch made it or, if unchanged, from the player's disc. Empty if there is no such file, or if the scan didn't keep it.
    std::vector<u8> read(u32 number) const;
    std::vector<u8> readListed(u32 number) const;  // like `read`, but also empty if the patched archive doesn't list the file
    bool isChanged(u32 number) const { return m_changed.contains(number); }

    std::map<u32, std::vector<u8>> added;  // files from outside of the archive, with numbers from 65536 on

private:
    RetailDisc& m_retail;
    ImportScratch& m_scratch;
    const PatchedArchive& m_patched;
    std::map<u32, CapturedEntry> m_changed;
};
