/*
 * Stores pieces of changed track data in a temporary file instead of in memory. `add` appends a
 * piece and returns its offset, which the caller passes to `read` with the size. After `clear`,
 * new pieces overwrite the old ones, so earlier offsets must not be used any more.
 */
#include "tracks/import/import_scratch.h"

#include "core/refusal.h"
#include "platform/plat.h"

#include <random>

static constexpr u64 MostBytes = 512 << 20;

static std::string makeFolder(const std::string& parent) {
    constexpr int Tries = 16;
    std::random_device random;
    for (int i = 0; i < Tries; ++i) {
        char name[24];
        std::snprintf(name, sizeof name, "/.import-%08x", random());
        if (Plat_MakeDir(parent + name)) return parent + name;
    }
    throw Refusal("Cannot create the import scratch folder");
}

ImportScratch::ImportScratch(const std::string& parent) : m_folder(makeFolder(parent)), m_path(m_folder + "/entries.bin"), m_file(Plat_Open(m_path, "w+b")) {
    remove();  // the open file stays usable, and usually nothing is left if the program is killed
    // Checked only after `remove`: the destructor doesn't run when a constructor throws, so the
    // new folder would otherwise stay behind.
    Refuse_If(!m_file, "Cannot create the import scratch file");
}

void ImportScratch::remove() const {
    Plat_Remove(m_path);
    Plat_RemoveDir(m_folder);
}

u64 ImportScratch::add(Bytes piece) {
    const u64 offset = m_size;
    Refuse_If(offset + piece.size() > MostBytes, "Patch changes too much track data");
    // The seek is also needed because C requires one between reading and writing the same stream.
    // If writing fails, `m_size` stays, and the next piece starts at the same offset.
    const bool isWritten = std::fseek(m_file.get(), long(offset), SEEK_SET) == 0 && std::fwrite(piece.data(), 1, piece.size(), m_file.get()) == piece.size();
    Refuse_If(!isWritten, "Cannot write the import scratch file");
    m_size += piece.size();
    return offset;
}

std::vector<u8> ImportScratch::read(u64 offset, u32 size) {
    std::vector<u8> piece(size);
    const bool isRead = std::fseek(m_file.get(), long(offset), SEEK_SET) == 0 && std::fread(piece.data(), 1, size, m_file.get()) == size;
    Refuse_If(!isRead, "Cannot read the import scratch file");
    return piece;
}
