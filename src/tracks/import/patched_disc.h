// Reads the folders, files and archive of a patched disc from a stream. This may take several passes, since a folder can lie behind its files.
#pragma once
#include "tracks/import/patched_files.h"
#include <set>

struct DiscMap {  // what one pass has learned for the next
    struct Folder {
        u32 size;
        std::string path;
    };
    std::map<u32, Folder> folders;  // key: first sector
    std::map<std::string, DiscExtent> files;
    std::vector<u8> archiveTable;  // empty if the table wasn't read whole
};

class PatchedDisc {
public:
    PatchedDisc(RetailDisc& retail, ImportScratch& scratch, const DiscMap& known);
    PatchedDisc(const PatchedDisc&) = delete;
    PatchedDisc& operator=(const PatchedDisc&) = delete;

    void add(Bytes image);  // takes the next bytes of the image, which may end within a sector; throws if the disc can't be used
    bool finish();          // call after the image's last byte; false: another pass is needed, with this pass's `map`
    DiscMap map() const;
    const PatchedArchive& archive() const { return m_archive; }
    const std::map<std::string, PatchedFile>& files() const { return m_files.all(); }

private:
    void takeSector(const u8* raw);
    void readVolume(const u8* data);
    void gatherFolder(u32 sector, const u8* data);
    void readFolder(Bytes records, const std::string& path);
    void addFolder(DiscExtent extent, const std::string& path);
    void addFile(const std::string& path, DiscExtent extent);

    StreamPass m_pass;
    PatchedArchive m_archive{m_pass};
    PatchedFiles m_files{m_pass};
    std::map<u32, DiscMap::Folder> m_folders;
    std::map<u32, std::vector<u8>> m_folderBytes;  // what has arrived so far of folders that are being read; key: the folder's first sector
    std::set<u32> m_foldersRead;
    u32 m_folderTotal = 0;
    std::vector<u8> m_rest;  // start of a sector whose end hasn't arrived yet
};
