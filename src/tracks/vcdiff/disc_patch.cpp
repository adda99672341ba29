// Runs the patch decoder, and gives it parts of the disc from a small cache.
#include "tracks/vcdiff/disc_patch.h"
#include "core/job.h"
#include "tracks/vcdiff/vcdiff_decoder.h"
#include <algorithm>
#include <array>
#include <cstdio>
#include <cstring>
#include <memory>
#include <new>
#include <optional>

static constexpr i32 PatchChunk = 65536;
// Size of a cached block and also the block size given to the decoder. Both must be the same,
// since `BlockCache` turns the decoder's block numbers into disc offsets with it.
static constexpr u64 BlockSize = u64{1} << 20;
static constexpr std::array<u8, 4> Magic = {0xD6, 0xC3, 0xC4, 0x00};
static constexpr u8 StaticHuffmanId = 1;

using Buffer = std::unique_ptr<u8[]>;
static Buffer allocate(std::size_t size) { return Buffer(new (std::nothrow) u8[size]); }  // null if there isn't enough memory; the bytes are not set to 0

// Done means here that the header can be used, not that a patch was applied. The fifth byte has
// the flags; if they announce secondary compression, the sixth must name the one supported kind,
// so such a patch needs at least six bytes.
DiscPatchResult DiscPatch_ProbeHeader(const u8* bytes, std::size_t count) {
    if (!bytes || count <= Magic.size() || std::memcmp(bytes, Magic.data(), Magic.size()) != 0) return DiscPatch_NotAPatch;
    if (!(bytes[4] & VCD_SECONDARY)) return DiscPatch_Done;
    if (count == 5) return DiscPatch_NotAPatch;
    return bytes[5] == StaticHuffmanId ? DiscPatch_Done : DiscPatch_UnsupportedCompression;
}

static const char* messageOf(DiscPatchResult result) {
    switch (result) {
    case DiscPatch_NotAPatch: return "Not an xdelta patch";
    case DiscPatch_UnsupportedCompression: return "Unsupported patch compression";
    case DiscPatch_OtherSource: return "Patch does not match this disc";
    case DiscPatch_OtherDisc: return "This patch is for a different disc";
    case DiscPatch_Stopped: return "Stopped";
    case DiscPatch_Cancelled: return "Cancelled";
    case DiscPatch_NoChecksums: return "Patch has no checksums";
    // Neither has a fixed text: success leaves the message empty, and `DiscPatch_Apply` takes the
    // reason of a failure from the `Applier`.
    case DiscPatch_Done:
    case DiscPatch_Failed: break;
    }
    return "";
}

namespace {

// Keeps the eight blocks of the disc that were used last.
class BlockCache {
public:
    enum class Answer { Loaded, BeyondDisc, Unreadable };

    explicit BlockCache(const DiscPatchRequest& request) : m_request(request) {}
    Answer load(VcdiffSource& source);

private:
    struct Slot {
        Buffer bytes;
        u64 block = 0;
        u64 count = 0;
        u64 lastUse = 0;  // value of m_uses at the last use; 0: the slot has no block
    };
    Slot* find(u64 block);
    bool read(Slot& slot, u64 block);

    // Only a reference, so the request must outlive the cache.
    const DiscPatchRequest& m_request;
    std::array<Slot, 8> m_slots;
    u64 m_uses = 0;
};

BlockCache::Slot* BlockCache::find(u64 block) {
    // An unused slot also has block number 0, so without the test of `lastUse` it would pass for
    // the first block of the disc.
    const auto slot = std::find_if(m_slots.begin(), m_slots.end(), [&](const Slot& s) { return s.lastUse != 0 && s.block == block; });
    return slot == m_slots.end() ? nullptr : &*slot;
}

bool BlockCache::read(Slot& slot, u64 block) {
    slot.lastUse = 0;  // if reading fails, a part of the old block may be overwritten
    // A slot gets its memory at its first use and keeps it, so a small patch doesn't need all 8
    // MiB.
    if (!slot.bytes) slot.bytes = allocate(BlockSize);
    if (!slot.bytes) return false;
    const u64 offset = block * BlockSize;
    u64 count = 0;
    // The last block is shorter. On a disc of 2621440 bytes, block 2 starts at 2097152 and has
    // 524288 bytes. A block that starts exactly at the end of the disc is loaded with a count of
    // 0.
    if (offset < m_request.discSize) {
        const u64 wanted = std::min(BlockSize, m_request.discSize - offset);
        const i32 got = m_request.readDisc(m_request.user, offset, slot.bytes.get(), static_cast<i32>(wanted));
        // Fewer bytes than asked for is a failure, because the range was already limited to the
        // disc. The negative case must be tested before the cast to unsigned.
        if (got < 0 || static_cast<u64>(got) < wanted) return false;
        count = wanted;
    }
    slot.block = block;
    slot.count = count;
    return true;
}

BlockCache::Answer BlockCache::load(VcdiffSource& source) {
    const u64 block = source.requestedBlock;
    // The block just after a disc of whole blocks is let through: with 2097152 bytes, block 2 is
    // loaded as empty and block 3 is beyond the disc.
    if (block > m_request.discSize / BlockSize) return Answer::BeyondDisc;
    Slot* slot = find(block);
    if (!slot) {
        // Unused slots have 0 and are therefore taken first, then the block whose last use is
        // longest ago.
        slot = &*std::min_element(m_slots.begin(), m_slots.end(), [](const Slot& a, const Slot& b) { return a.lastUse < b.lastUse; });
        if (!read(*slot, block)) return Answer::Unreadable;
    }
    // Counts up before it is stored, so a loaded slot never has 0. It is set only after a
    // successful read, which keeps a half-read slot out of `find`.
    slot->lastUse = ++m_uses;
    source.block = block;
    source.blockBytes = slot->count;
    // Points into the slot, so these bytes stay valid only until a later load reuses it.
    source.bytes = slot->bytes.get();
    return Answer::Loaded;
}

// Runs the decoder from a patch's first byte to its end, and carries out what the decoder asks for.
class Applier {
public:
    explicit Applier(const DiscPatchRequest& request) : m_request(request), m_cache(request) {}
    // Runs before the members are destroyed, so the source and the input buffer still exist while
    // the decoder is released. A copy would release the same decoder twice, hence no copying.
    ~Applier() { VcdiffDecoder_Release(m_decoder); }
    Applier(const Applier&) = delete;
    Applier& operator=(const Applier&) = delete;

    DiscPatchResult run();
    const char* failure() const { return m_failure; }

private:
    using End = std::optional<DiscPatchResult>;  // none: the patch has not ended yet

    End readPatch();
    End step();
    End takeWindow();
    End loadBlock();
    DiscPatchResult decoderFailed(Xd3Status status);
    DiscPatchResult fail(const char* message);

    const DiscPatchRequest& m_request;
    VcdiffDecoder m_decoder;
    VcdiffSource m_source;
    BlockCache m_cache;
    Buffer m_chunk;
    bool m_headerSeen = false;
    bool m_patchEnded = false;
    char m_failure[160] = "";
};

// Keeps the text for `failure()`, cut to 159 characters, and returns the result so that callers
// can fail in one statement.
DiscPatchResult Applier::fail(const char* message) {
    std::snprintf(m_failure, sizeof m_failure, "%s", message);
    return DiscPatch_Failed;
}

DiscPatchResult Applier::decoderFailed(Xd3Status status) {
    const char* message = m_decoder.message ? m_decoder.message : VcdiffDecoder_StatusName(status);
    // The decoder's wording decides the result, so a change of its messages would turn these cases
    // into "Damaged patch". A wrong checksum is taken as a sign that the disc is not the one the
    // patch was made from.
    if (std::strstr(message, "checksum mismatch")) return DiscPatch_OtherSource;
    if (std::strstr(message, "secondary")) return DiscPatch_UnsupportedCompression;
    std::snprintf(m_failure, sizeof m_failure, "Damaged patch (%s)", message);
    return DiscPatch_Failed;
}

Applier::End Applier::readPatch() {
    if (Job_IsStopped()) return DiscPatch_Cancelled;
    // Limits an answer that is larger than the buffer, and lets negative values through as read
    // errors.
    const i32 count = std::min(m_request.readPatch(m_request.user, m_chunk.get(), PatchChunk), PatchChunk);
    if (count < 0) return fail("Cannot read the patch file");
    if (!m_headerSeen) {
        // Only the first chunk is probed, so the callback must deliver the complete start of the
        // header at once. An empty patch is refused here too.
        const DiscPatchResult header = DiscPatch_ProbeHeader(m_chunk.get(), static_cast<std::size_t>(count));
        if (header != DiscPatch_Done) return header;
        m_headerSeen = true;
    }
    // The end is only noted. The decoder still gets the empty input, and `step` judges whether the
    // patch was complete when the decoder asks for more.
    m_patchEnded = count == 0;
    m_decoder.input = m_chunk.get();
    m_decoder.inputCount = static_cast<u64>(count);
    return {};
}

Applier::End Applier::takeWindow() {
    const u64 count = m_decoder.outputCount;
    // Tells the decoder that its output has been taken, so that it can go on.
    m_decoder.outputCount = 0;
    if (count > 0 && !m_request.writeTarget(m_request.user, m_decoder.output, static_cast<u32>(count))) return DiscPatch_Stopped;
    return {};
}

Applier::End Applier::loadBlock() {
    switch (m_cache.load(m_source)) {
    case BlockCache::Answer::BeyondDisc: return DiscPatch_OtherDisc;
    case BlockCache::Answer::Unreadable: return fail("Cannot read the disc");
    case BlockCache::Answer::Loaded: break;
    }
    return {};
}

Applier::End Applier::step() {
    if (Job_IsStopped()) return DiscPatch_Cancelled;
    const Xd3Status status = VcdiffDecoder_Step(m_decoder);
    switch (status) {
    case XD3_INPUT:
        if (!m_patchEnded) return readPatch();
        // Asking for input after the end is normal if the last window is finished; otherwise the
        // patch was cut off.
        return VcdiffDecoder_IsComplete(m_decoder) ? DiscPatch_Done : fail("Damaged patch (truncated)");
    case XD3_OUTPUT: return takeWindow();
    case XD3_GETSRCBLK: return loadBlock();
    // Each window must have a checksum. Without one, a patch applied to the wrong disc could write
    // wrong data and still end as Done.
    case XD3_WINFINISH: return m_decoder.windowIndicator & VCD_ADLER32 ? End{} : DiscPatch_NoChecksums;
    case XD3_GOTHEADER:
    case XD3_WINSTART: return {};
    // A stop during the step is reported as cancelled, not as damage to the patch.
    default: return Job_IsStopped() ? DiscPatch_Cancelled : decoderFailed(status);
    }
}

DiscPatchResult Applier::run() {
    m_chunk = allocate(PatchChunk);
    if (!m_chunk) return fail("Out of memory");
    if (VcdiffDecoder_Configure(m_decoder)) return fail(m_decoder.message ? m_decoder.message : "Cannot configure decoder");
    // The block size has to be set before the source is attached.
    m_source.blockSize = BlockSize;
    VcdiffDecoder_AttachSource(m_decoder, m_source);

    // The first chunk is read before the first step, so a file that is no patch is refused before
    // the decoder sees it. After that, each step returns either nothing, to go on, or the final
    // result.
    End end = readPatch();
    while (!end) end = step();
    return *end;
}

}  // namespace

static void tell(char* message, std::size_t capacity, const char* text) {
    if (message && capacity > 0) std::snprintf(message, capacity, "%s", text);
}

DiscPatchResult DiscPatch_Apply(const DiscPatchRequest* request, char* message, std::size_t messageCapacity) {
    if (!request || !request->readPatch || !request->readDisc || !request->writeTarget) {
        tell(message, messageCapacity, "Expected patch, source and target callbacks");
        return DiscPatch_Failed;
    }
    Applier applier(*request);
    const DiscPatchResult result = applier.run();
    // `failure()` points into `applier`, so the text is copied out while that object still exists.
    tell(message, messageCapacity, result == DiscPatch_Failed ? applier.failure() : messageOf(result));
    return result;
}
