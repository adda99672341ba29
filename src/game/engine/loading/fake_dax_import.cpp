/*
 * Reads matching entries from the American and the Japanese archive, has FakeDax_Build turn them
 * into ten files, and saves those as one pack in the assets folder. FakeDaxImport_Run does this
 * work and keeps its result in s_last, which FakeDaxImport_Status reports before it looks at the
 * pack or the disc. Faults in opening, building or saving travel as exceptions up to
 * FakeDaxImport_Run, which logs them and returns Failed.
 */
#include "game/engine/loading/fake_dax_import.h"

#include "core/files.h"
#include "core/log.h"
#include "game/engine/loading/fake_dax_build.h"
#include "game/engine/loading/fake_dax_pack.h"
#include "psx/disc/assets.h"
#include "psx/disc/regional_disc.h"

#include <cstring>
#include <stdexcept>

static FakeDaxStatus s_last = FakeDaxStatus::NoDisc;  // result of the last import; NoDisc also before the first import

// FakeDaxPack_InUse says false as long as nothing has been loaded. Without the request for an
// entry first, an import could start although a usable pack exists.
static bool isInUse() {
    FakeDaxPack_GetEntry(FakeDaxEntries[0]);  // loads the pack if that hasn't happened yet
    return FakeDaxPack_InUse();
}

bool FakeDaxImport_HasJapaneseDisc() { return RegionalDisc_IsThere(JapaneseBootFile); }

// The result of a run comes first. While s_last is NoDisc, the answer is worked out anew at each
// call. Unlike the run, this doesn't load the pack, so InUse appears here once something else has
// asked for an entry.
FakeDaxStatus FakeDaxImport_Status() {
    if (s_last != FakeDaxStatus::NoDisc) return s_last;
    if (FakeDaxPack_InUse()) return FakeDaxStatus::InUse;
    return FakeDaxImport_HasJapaneseDisc() ? FakeDaxStatus::CanImport : FakeDaxStatus::NoDisc;
}

namespace {
// If m_file is set, reads go to the loose file, otherwise to m_disc. Sectors count from the start
// of the archive in both cases. m_disc is a plain pointer, so the disc image must outlive this
// object.
class ArchiveSource {  // the archive BIGFILE.BIG, as a loose file or on a disc
public:
    explicit ArchiveSource(FileHandle file) : m_file(std::move(file)), m_readFault("could not read loose BIGFILE") {
        if (std::fseek(m_file.get(), 0, SEEK_END) != 0) throw std::runtime_error("could not seek loose BIGFILE");
        const long size = std::ftell(m_file.get());
        // std::ftell returns -1 on failure, so the lower bound catches that as well as an empty
        // file.
        if (size < 1 || size > 0x7FFFFFFF) throw std::runtime_error("invalid loose BIGFILE size");
        // Has to be set before readDirectory, because read checks each range against it.
        m_extent.size = u32(size);
        readDirectory();
    }
    ArchiveSource(const DiscImage& disc, DiscExtent extent, const char* readFault) : m_disc(&disc), m_extent(extent), m_readFault(readFault) {
        readDirectory();
    }

    std::vector<u8> file(i32 index) const {
        static constexpr u32 MostBytes = 8 << 20;
        i32 sector;
        u32 size;
        // The table has 8 bytes in front and then 8 bytes for each file, first the sector and then
        // the size. For index 216 the sector is at byte 1736 and the size at byte 1740.
        std::memcpy(&sector, m_directory.data() + 8 + 8 * index, 4);
        std::memcpy(&size, m_directory.data() + 12 + 8 * index, 4);
        if (sector < 0 || size > MostBytes) throw std::runtime_error("BIGFILE entry outside archive");
        return read(u32(sector), size);
    }

private:
    void readDirectory() {
        // With 363 files the table reaches index 362, the highest in FakeDaxEntries. The upper
        // limit keeps `count * 8 + 8` at 8 MiB or less, so it can't overflow.
        static constexpr u32 FewestFiles = 363, FileLimit = 0x100000;
        u32 count;
        std::memcpy(&count, read(0, 8).data() + 4, 4);
        if (count < FewestFiles || count >= FileLimit) throw std::runtime_error("invalid BIGFILE table size");
        m_directory = read(0, count * 8 + 8);
    }
    std::vector<u8> read(u32 sector, u32 size) const {
        // Start and end are worked out in 64 bits, since a large sector number times the sector
        // size would wrap in 32 bits and could pass the check below.
        const u64 start = u64(sector) * disc_sector::DataBytes;
        if (start + size > m_extent.size) throw std::runtime_error("BIGFILE entry outside archive");
        std::vector<u8> data(size);
        const bool done = m_file ? std::fseek(m_file.get(), long(start), SEEK_SET) == 0 && std::fread(data.data(), 1, size, m_file.get()) == size
                                 : DiscFile_ReadHead({m_extent.sector + sector, size}, data.data(), size, *m_disc);
        if (!done) throw std::runtime_error(m_readFault);
        return data;
    }

    FileHandle m_file;
    const DiscImage* m_disc = nullptr;
    DiscExtent m_extent{};
    const char* m_readFault;
    std::vector<u8> m_directory;
};

ArchiveSource openAmerican() {
    // A loose archive goes before the one on the mounted disc.
    if (FileHandle file{Assets_OpenBigfile()}) return ArchiveSource(std::move(file));
    const auto extent = Iso9660_FindPath("BIGFILE.BIG");
    if (!extent) throw std::runtime_error("no NTSC-U BIGFILE");
    return {Disc_Current(), *extent, "could not read mounted BIGFILE"};
}

ArchiveSource openJapanese(const DiscImage& disc) {
    const auto extent = RegionalDisc_FindPath(disc, "BIGFILE.BIG");
    if (!extent) throw std::runtime_error("no valid Japanese BIGFILE");
    return {disc, *extent, "could not read Japanese BIGFILE"};
}

void savePack(const std::array<std::vector<u8>, 10>& files) {
    const std::string path = Assets_JoinPath(FakeDaxPackName);
    if (path.empty()) throw std::runtime_error("could not resolve Fake Dax pack path");
    LockFile lock;  // two running copies of the program must not write the pack at the same time
    if (lock.open(path + ".lock") != PlatLock::Held) throw std::runtime_error("could not lock Fake Dax pack for import");
    std::vector<u8> pack;
    const auto put = [&](const void* data, std::size_t size) { pack.insert(pack.end(), static_cast<const u8*>(data), static_cast<const u8*>(data) + size); };
    // The layout must match splitPack: magic, version, then for each file its size in 4 bytes and
    // its content, in the order of FakeDaxEntries. The names aren't stored, so the order alone
    // tells which file is which.
    put(FakeDaxMagic, 4);
    put(&FakeDaxVersion, 4);
    for (const std::vector<u8>& file : files) {
        // A size of 0 would make splitPack refuse the whole pack.
        const u32 size = u32(file.size());
        put(&size, 4);
        put(file.data(), size);
    }
    if (File_WriteWhole(path, pack) != FileError::None) throw std::runtime_error("could not save Fake Dax pack");
}
}  // namespace

FakeDaxStatus FakeDaxImport_Run() {
    if (s_last == FakeDaxStatus::Imported) return s_last;
    // This result isn't stored in s_last. After a failure the run may be tried again, as long as
    // no pack is in use.
    if (isInUse()) return s_last == FakeDaxStatus::Failed ? s_last : FakeDaxStatus::InUse;
    const DiscImage disc = RegionalDisc_FindImage(JapaneseBootFile);
    if (!disc) return s_last = FakeDaxStatus::NoDisc;
    try {
        const ArchiveSource american = openAmerican(), japanese = openJapanese(disc);
        // The build ends before savePack begins, so a fault in the build leaves the pack on the
        // disk untouched.
        savePack(FakeDax_Build([&](i32 entry) { return american.file(entry); }, [&](i32 entry) { return japanese.file(entry); }));
        NativeLog_PrintError("[VEK Native] Japanese Fake Dax imported from %s; restart to apply\n", disc.path.c_str());
        return s_last = FakeDaxStatus::Imported;
    } catch (const std::exception& fault) {
        NativeLog_PrintError("[VEK Native] Japanese Fake Dax import failed: %s\n", fault.what());
        return s_last = FakeDaxStatus::Failed;
    }
}
