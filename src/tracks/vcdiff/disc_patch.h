// Applies a track patch to the player's disc image. The patched image goes to a writer in parts, called windows, and is never stored as a whole.
#pragma once
#include "core/types.h"
#include <cstddef>

enum DiscPatchResult : i32 {
    DiscPatch_Done = 1,  // the whole patched image was written
    DiscPatch_Failed = 0,
    DiscPatch_NotAPatch = -1,
    DiscPatch_UnsupportedCompression = -2,
    DiscPatch_OtherSource = -3,  // a checksum differs: usually the patch was made for another disc image
    DiscPatch_OtherDisc = -4,    // the patch copies from far beyond the disc's end, so it was made for a longer image
    DiscPatch_Stopped = -5,      // `writeTarget` has returned 0
    DiscPatch_Cancelled = -6,    // the job in which the patch runs has to stop
    DiscPatch_NoChecksums = -7,
};

struct DiscPatchRequest {
    // Reads the next bytes of the patch. Returns their number, 0 at the end of the patch, or a negative number after a failure.
    i32 (*readPatch)(void* user, u8* buffer, i32 capacity) = nullptr;
    // Reads a part of the disc image. Returns the number of bytes; fewer than `length` count as a failure.
    i32 (*readDisc)(void* user, u64 offset, u8* buffer, i32 length) = nullptr;
    // Receives the next bytes of the patched image. Returning 0 stops the patch.
    i32 (*writeTarget)(void* user, const u8* bytes, u32 length) = nullptr;
    void* user = nullptr;
    u64 discSize = 0;
};

// After any other result than DiscPatch_Done, discard what was written. The message is for the player, and is cut if the buffer is too short.
DiscPatchResult DiscPatch_Apply(const DiscPatchRequest* request, char* message, std::size_t messageCapacity);

// Finds out from a file's first bytes (8 are enough) whether it may be a patch. DiscPatch_Done means yes; other results are NotAPatch and
// UnsupportedCompression.
DiscPatchResult DiscPatch_ProbeHeader(const u8* bytes, std::size_t count);
