/*
 * Remembers what the registry said about the track at each position of the seed. The search behind
 * an answer walks through the registry's revisions, so it runs once per position and again only
 * after the registry or the seed has changed. Nothing locks `s_answers`, so calls must not
 * overlap.
 */
#include "tracks/registry/seed_provenance.h"

#include "tracks/registry/seed_needs.h"

#include <array>
#include <utility>

namespace {
constexpr i32 MostPackages = 132;  // a seed has at most this many custom tracks

struct Answer {
    bool isKnown = false;
    Provenance result = Provenance::NoRegistry;
    DedavProvenance provenance;
};
struct Answers {
    // `TrackRegistry_Generation` and `SeedNeeds_Binding` when the answers were found; if one of them changes, all answers are dropped
    std::pair<u32, u64> validFor;
    std::array<Answer, MostPackages> at;
} s_answers;
}  // namespace

// The position alone selects the answer; `files` matter only for the first search. A position must
// therefore keep its files while the seed and the registry stay the same.
static const Answer& answerFor(i32 position, const TrackFilePair& files) {
    const std::pair now(TrackRegistry_Generation(), SeedNeeds_Binding());
    if (s_answers.validFor != now) s_answers = {now, {}};
    Answer& answer = s_answers.at[static_cast<std::size_t>(position)];
    if (!answer.isKnown) {
        answer.result = TrackRegistry_FindDedavProvenance(files.levSha256, files.levBytes, files.vrmSha256, files.vrmBytes, answer.provenance);
        answer.isKnown = true;
    }
    return answer;
}

SeedTrackOrigin Registry_RelicTargetsCached(i32 position, const TrackFilePair& files, DedavProvenance& provenance) {
    if (position < 0 || position >= MostPackages) return SeedTrackOrigin::None;
    const Answer& answer = answerFor(position, files);
    // The state isn't remembered: the same answer changes from FoundWhileChecking to Found once
    // the list is Held.
    const ListState state = TrackRegistry_GetStatus().state;
    switch (answer.result) {
    case Provenance::Found: provenance = answer.provenance; return state == ListState::Held ? SeedTrackOrigin::Found : SeedTrackOrigin::FoundWhileChecking;
    case Provenance::NotAtTheService: return SeedTrackOrigin::NotAtTheService;
    case Provenance::NotListed: return SeedTrackOrigin::NotListed;
    case Provenance::OtherSizes: return SeedTrackOrigin::OtherRevision;
    case Provenance::NoRegistry: break;
    }
    return state == ListState::Missing ? SeedTrackOrigin::NoRegistry : SeedTrackOrigin::NoRegistryYet;
}
