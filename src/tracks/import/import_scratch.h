// Stores what the patch changed, during a scan: one file in a folder of its own. Both are removed at the scan's end, however it ends.
#pragma once
#include "core/digest.h"
#include "psx/disc/disc_image.h"
#include <vector>

class ImportScratch {
public:
    explicit ImportScratch(const std::string& parent);  // throws, like the functions below
    ~ImportScratch() { remove(); }
    ImportScratch(const ImportScratch&) = delete;
    ImportScratch& operator=(const ImportScratch&) = delete;

    void clear() { m_size = 0; }
    u64 add(Bytes piece);  // returns the piece's offset
    std::vector<u8> read(u64 offset, u32 size);

private:
    void remove() const;
    std::string m_folder, m_path;
    FileHandle m_file;
    u64 m_size = 0;
};
