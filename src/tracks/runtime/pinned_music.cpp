/*
 * Reads a whole music file of at most 2 MiB and hands its bytes over only if both the size and the
 * SHA-256 digest match what the caller expects.
 */
#include "tracks/runtime/pinned_music.h"

#include "core/files.h"
#include "core/refusal.h"

static constexpr std::size_t MostMusicBytes = 2 << 20;

std::vector<u8> PinnedMusic_LoadVerified(const std::string& path, std::size_t exactSize, std::string_view sha256, std::string* error) {
    return Refusal_Catch(error, [&] {
        FileError reason;
        auto music = File_ReadWhole(path, MostMusicBytes, &reason);
        // A file above the limit passes this line and is refused below as a wrong size, not as
        // unreadable.
        Refuse_If(!music && reason != FileError::TooLarge, "cannot read the pinned music file");
        Refuse_If(!music || music->empty() || (exactSize && music->size() != exactSize), "invalid pinned music size or file");
        Refuse_If(!Sha256Hex_Equals(sha256, Sha256_Hex(*music)), "pinned music SHA-256 mismatch");
        return std::move(*music);
    });
}
