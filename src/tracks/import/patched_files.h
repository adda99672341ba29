// The files of a patched disc, and which of them the patch has changed.
#pragma once
#include "tracks/import/patched_archive.h"

struct PatchedFile {
    DiscExtent extent = {};
    bool isChanged = false;
    i64 offset = -1;  // in the scratch file; -1: not kept

    const DiscExtent* retail = nullptr;  // place on the player's disc; null: not there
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
    std::map<u32, std::vector<PatchedFile*>> m_index;  // key: first sector
    bool m_isIndexed = false;
    int m_keptFiles = 0;  // files in the scratch file or on their way there
};
