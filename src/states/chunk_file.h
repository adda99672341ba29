// Files of tagged chunks, each with its hash: quick states and the checkpoints of replays. A file is whole after every chunk that is added.
#pragma once
#include "core/digest.h"
#include <cstdio>
#include <string>
#include <vector>

struct ChunkInfo {
    u32 tag, value;      // both of the writer's choice
    u32 offset, length;  // of the payload
    u32 hash;            // FNV-1a
};

class ChunkFileWriter {
public:
    ChunkFileWriter() = default;
    ChunkFileWriter(const ChunkFileWriter&) = delete;
    ChunkFileWriter& operator=(const ChunkFileWriter&) = delete;
    ~ChunkFileWriter() { close(); }

    bool create(const std::string& path);
    bool append(Bytes payload, u32 tag, u32 value, ChunkInfo* info = nullptr);  // after a failure the chunks before it are still good
    bool close(bool commits = false);                                           // true also when nothing is open; commits: on the disk when it returns
    bool isOpen() const { return m_file; }

private:
    bool writeHeader();
    std::FILE* m_file = nullptr;
    u32 m_count = 0;
    std::string m_path;
};

bool ChunkFile_WriteSingle(const std::string& path, Bytes payload, u32 tag, u32 value);  // the old file or the new one, never a mix

// Nothing is answered from a file that has anything unexpected where it was read.
bool ChunkFile_ReadIndex(const std::string& path, std::vector<ChunkInfo>& chunks, std::size_t most);           // checks the whole file
bool ChunkFile_ReadFile(const std::string& path, std::span<u8> payload, ChunkInfo* info = nullptr);            // the one chunk of a file
bool ChunkFile_ReadChunk(const std::string& path, u32 tag, std::span<u8> payload, ChunkInfo* info = nullptr);  // the first with the tag
