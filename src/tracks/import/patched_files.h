// All files of a patched disc but its archive: which of them the patch changed. Those that begin like a level are kept whole.
#pragma once
#include "tracks/import/patched_archive.h"

struct PatchedFile {
    DiscExtent extent = {};
    bool isChanged = false;
    i64 offset = -1;  // in the scratch file; -1: not kept

    const DiscExtent* retail = nullptr;  // where the player's disc has it
    bool isGathering = false;
    std::vector<u8> bytes = {};
};

class PatchedFiles {
public:
    explicit PatchedFiles(StreamPass& pass) : m_pass(pass) {}
    void add(const std::string& path, DiscExtent extent);
    void take(u32 sector, const u8* raw);
    const std::map<std::string, PatchedFile>& all() const { return m_files; }

private:
    void makeIndex();
    void takeShare(PatchedFile& file, u32 sector, const u8* raw);
    bool isRetail(const PatchedFile& file, u32 sector, const u8* raw) const;
    bool mayBeLevel(const PatchedFile& file, const u8* raw) const;
    void gather(PatchedFile& file, u32 sector, const u8* data);
    void drop(PatchedFile& file);

    StreamPass& m_pass;
    std::map<std::string, PatchedFile> m_files;
    std::map<u32, std::vector<PatchedFile*>> m_index;  // by the first sector
    bool m_isIndexed = false;
    int m_keptFiles = 0;  // and those that are gathered
};
