#include "tests/tracks/vcdiff/decode_run.h"
#include <algorithm>

namespace {

// Each slice has memory of its own, so that the sanitizer notices a read beyond the slice.
class Feeder {
public:
    Feeder(const ByteString& patch, const DecodeFeed& feed) : m_patch(patch), m_feed(feed), m_random(feed.seed) {}

    bool supply(VcdiffDecoder& decoder) {
        if (m_at == m_patch.size()) return false;
        const std::size_t spread = m_feed.maxSlice - m_feed.minSlice + 1;
        const std::size_t size = std::min(m_feed.minSlice + m_random() % spread, m_patch.size() - m_at);
        const auto from = m_patch.begin() + static_cast<std::ptrdiff_t>(m_at);
        m_slice = ByteString(from, from + static_cast<std::ptrdiff_t>(size));
        m_at += size;
        decoder.input = m_slice.data();
        decoder.inputCount = size;
        return true;
    }

private:
    const ByteString& m_patch;
    const DecodeFeed& m_feed;
    std::mt19937 m_random;
    std::size_t m_at = 0;
    ByteString m_slice;
};

void* allocate(void* opaque, std::size_t count, std::size_t size) {
    const std::size_t limit = *static_cast<const std::size_t*>(opaque);
    return count > limit / size ? nullptr : Vcdiff_DefaultAlloc(nullptr, count, size);
}

void answerBlock(VcdiffSource& source, const ByteString& file, ByteString& block) {
    const u64 first = std::min<u64>(source.requestedBlock * source.blockSize, file.size());
    const u64 size = source.requestedBlock > file.size() / source.blockSize ? 0 : std::min<u64>(source.blockSize, file.size() - first);
    const auto from = file.begin() + static_cast<std::ptrdiff_t>(first);
    block = ByteString(from, from + static_cast<std::ptrdiff_t>(size));
    source.block = source.requestedBlock;
    source.blockBytes = size;
    source.bytes = block.data();
}

}  // namespace

DecodeRun DecodeRun_Of(const ByteString& patch, const ByteString& file, const DecodeFeed& feed) {
    DecodeRun run;
    VcdiffDecoder decoder;
    VcdiffSource source;
    source.blockSize = feed.blockSize;
    std::size_t maxMemory = feed.maxMemory;
    VcdiffDecoder_Configure(decoder, {allocate, Vcdiff_DefaultFree, &maxMemory, 0});
    VcdiffDecoder_AttachSource(decoder, source);
    Feeder feeder(patch, feed);
    ByteString block;
    for (bool goesOn = true; goesOn;) {
        const Xd3Status status = VcdiffDecoder_Step(decoder);
        if (status != XD3_INPUT) run.statuses.push_back(status);
        switch (status) {
        case XD3_INPUT: goesOn = feeder.supply(decoder); break;
        case XD3_OUTPUT:
            run.target.insert(run.target.end(), decoder.output, decoder.output + decoder.outputCount);
            decoder.outputCount = 0;
            goesOn = run.target.size() <= feed.maxTarget;
            break;
        case XD3_GETSRCBLK:
            run.blocks.push_back(source.requestedBlock);
            answerBlock(source, file, block);
            break;
        case XD3_GOTHEADER:
        case XD3_WINSTART:
        case XD3_WINFINISH: break;
        default:
            run.status = status;
            run.message = decoder.message;
            goesOn = false;
        }
    }
    if (run.status == 0 && !VcdiffDecoder_IsComplete(decoder)) {
        run.status = XD3_INVALID_INPUT;
        run.message = "eof in decode";
    }
    VcdiffDecoder_Release(decoder);
    return run;
}
