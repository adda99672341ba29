// Applies a track patch to the player's disc image. The patched image goes to a writer window by window, and is never stored as a whole.
#pragma once
#include "core/types.h"
#include <cstddef>

enum DiscPatchResult : i32 {
    DiscPatch_Done = 1,  // every window was written
    DiscPatch_Failed = 0,
    DiscPatch_NotAPatch = -1,
    DiscPatch_UnsupportedCompression = -2,
    DiscPatch_OtherSource = -3,  // a window's checksum differs
    DiscPatch_OtherDisc = -4,    // the patch copies from far beyond the end of the disc
    DiscPatch_Stopped = -5,      // the writer stopped the patch
    DiscPatch_Cancelled = -6,    // the job in which the patch runs has to stop
    DiscPatch_NoChecksums = -7,
};

struct DiscPatchRequest {
    // Number of bytes placed in the buffer, 0 at the end of the patch, negative on a failure.
    i32 (*readPatch)(void* user, u8* buffer, i32 capacity) = nullptr;
    // Number of bytes read at that offset of the disc image, negative on a failure.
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
