// Applies a track patch to the player's disc image, without storing the patched image.
#pragma once
#include "core/types.h"
#include <cstddef>

enum DiscPatchResult : i32 {
    DiscPatch_Done = 1,
    DiscPatch_Failed = 0,
    DiscPatch_NotAPatch = -1,
    DiscPatch_UnsupportedCompression = -2,
    DiscPatch_OtherSource = -3,  // a checksum differs: usually the patch was made for another disc image
    DiscPatch_OtherDisc = -4,    // the patch copies from beyond the disc's end
    DiscPatch_Stopped = -5,      // `writeTarget` has returned 0
    DiscPatch_Cancelled = -6,    // the job in which the patch runs has to stop
    DiscPatch_NoChecksums = -7,
};

struct DiscPatchRequest {
    // Returns the number of bytes; 0: end of the patch; negative: failure.
    i32 (*readPatch)(void* user, u8* buffer, i32 capacity) = nullptr;
    // Returns the number of bytes; fewer than `length` count as a failure.
    i32 (*readDisc)(void* user, u64 offset, u8* buffer, i32 length) = nullptr;
    // Receives the next bytes of the patched image. Returning 0 stops the patch.
    i32 (*writeTarget)(void* user, const u8* bytes, u32 length) = nullptr;
    void* user = nullptr;
    u64 discSize = 0;
};

// Discard what was written unless the result is `DiscPatch_Done`. The message is for the player.
DiscPatchResult DiscPatch_Apply(const DiscPatchRequest* request, char* message, std::size_t messageCapacity);

// Checks a file's first bytes; 8 are enough. `DiscPatch_Done`: may be a patch.
DiscPatchResult DiscPatch_ProbeHeader(const u8* bytes, std::size_t count);
