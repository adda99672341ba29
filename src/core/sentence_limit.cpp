#include "core/sentence_limit.h"

#include "core/digest.h"

#include <algorithm>
#include <array>
#include <chrono>
#include <mutex>
#include <utility>

namespace {
// A message adds `CostMs` to `spentMs` of its kind, and each passing millisecond takes 1 off. From `MostSpentMs` on, messages are dropped.
constexpr i64 CostMs = 100, MostSpentMs = 3000 * CostMs;

struct Sentence {
    u64 digest = 0;
    i64 lastMs = 0, spentMs = 0;
    u32 leftOut = 0;
};
std::array<Sentence, 64> s_sentences;  // the kinds of messages that came last; a new kind takes the place of the one that has not come for the longest time
std::mutex s_lock;

i64 nowMs() {
    using namespace std::chrono;
    return duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count();
}

Sentence& find(u64 digest, i64 now) {
    const auto found = std::ranges::find(s_sentences, digest, &Sentence::digest);
    if (found != s_sentences.end()) return *found;
    return *std::ranges::min_element(s_sentences, {}, &Sentence::lastMs) = {digest, now};
}
}  // namespace

std::optional<u32> Sentence_Pass(std::string_view text) {
    const std::lock_guard lock(s_lock);
    const i64 now = nowMs();
    Sentence& sentence = find(Fnv1a64(Bytes_Of(text)), now);
    sentence.spentMs = std::max<i64>(sentence.spentMs - (now - std::exchange(sentence.lastMs, now)), 0);
    if (sentence.spentMs >= MostSpentMs) {
        ++sentence.leftOut;
        return {};
    }
    sentence.spentMs += CostMs;
    return std::exchange(sentence.leftOut, 0);
}
