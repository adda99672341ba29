/*
 * Reads the archive in background jobs and throws the bytes away, so the gain lies in the system's
 * file cache, which can answer later reads of the same places. `Disc_ReadAhead` goes through the
 * whole archive in small pieces, while `Archive_IsAtHand` is polled for the parts that are needed
 * next.
 */
#include "psx/disc/read_ahead.h"

#include "core/job.h"
#include "platform/plat.h"
#include "psx/disc/assets.h"
#include "psx/disc/iso9660.h"

#include <algorithm>

static constexpr std::chrono::milliseconds AfterTheStart{5000}, Pause{2};
static constexpr const char* Archive = "BIGFILE.BIG";
static constexpr u32 Piece = 256;  // number of sectors that are read together

namespace {
class ArchiveReader {  // has file handles of its own, so that background jobs can read the archive
public:
    ArchiveReader(const std::string& loose, const std::string& image, DiscExtent extent) : m_loose(Plat_OpenLinked(loose)), m_extent(extent) {
        if (!m_loose) m_disc = DiscImage_Open(image);
    }
    bool read(u32 first, u32 count) {
        m_data.resize(std::size_t(count) * disc_sector::DataBytes);
        if (!m_loose) return Disc_ReadFileSectors(m_extent, first, count, m_data.data(), m_disc);
        // A loose file may end inside the last sector, so a short read counts as success; only a
        // read of nothing fails.
        return std::fseek(m_loose.get(), long(first) * disc_sector::DataBytes, SEEK_SET) == 0 && std::fread(m_data.data(), 1, m_data.size(), m_loose.get());
    }

private:
    FileHandle m_loose;
    DiscImage m_disc;
    DiscExtent m_extent;
    std::vector<u8> m_data;
};
}  // namespace

static auto archiveReader() {
    const std::string loose = Assets_ResolveFile(Archive);
    // The lookups for the disc happen on the caller's thread. The job gets copies, so it never
    // touches the current `DiscImage` or its file position.
    return [loose, image = Disc_Current().path, extent = Iso9660_FindPath(Archive).value_or(DiscExtent{})] { return ArchiveReader(loose, image, extent); };
}

void Disc_ReadAhead() {
    const auto archive = Iso9660_FindPath(Archive);
    if (!archive) return;
    Job_Run([open = archiveReader(), end = DiscExtent_Sectors(*archive)] {
        if (!Job_Sleep(AfterTheStart)) return;
        ArchiveReader reader = open();
        // The last piece is cut to fit: 600 sectors are read as 256, 256 and 88.
        for (u32 at = 0; at < end && Job_Sleep(Pause) && reader.read(at, std::min(Piece, end - at)); at += Piece) {}
    });
}

bool Archive_IsAtHand(const std::vector<DiscExtent>& parts) {
    static Job<bool> reading;
    static std::vector<DiscExtent> asked;
    if (reading.isRunning()) return false;
    reading.take();
    // The result of the read isn't looked at, so a failed read also counts as done and can't keep
    // the caller asking forever. An empty list on the first call is at hand at once.
    if (asked == parts) return true;
    asked = parts;
    return !reading.start([parts, open = archiveReader()] {
        ArchiveReader reader = open();
        return std::ranges::all_of(parts, [&](const DiscExtent& part) { return reader.read(part.sector, DiscExtent_Sectors(part)); });
    });
}
