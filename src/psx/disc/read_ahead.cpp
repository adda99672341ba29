#include "psx/disc/read_ahead.h"

#include "core/job.h"
#include "psx/disc/disc_image.h"
#include "psx/disc/iso9660.h"

#include <algorithm>
#include <vector>

static constexpr std::chrono::milliseconds AfterTheStart{5000}, Pause{2};
static constexpr u32 Piece = 256;  // sectors

void Disc_ReadAhead() {
    const auto archive = Iso9660_FindPath("BIGFILE.BIG");
    if (!archive) return;
    Job_Run([archive = *archive, path = Disc_Current().path] {
        if (!Job_Sleep(AfterTheStart)) return;
        const DiscImage disc = DiscImage_Open(path);
        std::vector<u8> data(std::size_t(Piece) * disc_sector::DataBytes);
        const u32 end = DiscExtent_Sectors(archive);
        for (u32 at = 0; at < end && Job_Sleep(Pause); at += Piece) Disc_ReadFileSectors(archive, at, std::min(Piece, end - at), data.data(), disc);
    });
}
