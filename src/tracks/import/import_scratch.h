// A temporary file for the data that a patch has changed.
#pragma once
#include "core/digest.h"
#include "psx/disc/disc_image.h"
#include <vector>

class ImportScratch {
public:
    // makes a new folder for the file inside `parent`; throws a Refusal if that fails, as `add` and `read` do
    explicit ImportScratch(const std::string& parent);
    ~ImportScratch() {
        m_file.reset();  // some network drives keep a removed file in its folder until the file is closed
        remove();
    }
    ImportScratch(const ImportScratch&) = delete;
    ImportScratch& operator=(const ImportScratch&) = delete;

    void clear() { m_size = 0; }
    u64 add(Bytes piece);  // returns the piece's offset for `read`
    std::vector<u8> read(u64 offset, u32 size);

private:
    void remove() const;
    std::string m_folder, m_path;
    FileHandle m_file;
    u64 m_size = 0;
};
