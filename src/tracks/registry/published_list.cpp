/*
 * Reads and saves the local copy of a published list, and decides when the current seed calls for
 * a fetch. `SeedListCheck::run` is meant to be polled: it compares the state with that of its
 * previous call, logs the end of a fetch, and starts one attempt per seed unless forced.
 */
#include "tracks/registry/published_list.h"

#include "core/files.h"
#include "core/log.h"
#include "tracks/registry/seed_needs.h"

#include <algorithm>

std::vector<u8> ListCache_Read(const std::string& path, std::size_t limit) {
    return path.empty() ? std::vector<u8>() : File_ReadWhole(path, limit).value_or(std::vector<u8>());
}

// An unchanged list isn't written again. An empty path means that there is nothing to save, which
// counts as success.
bool ListCache_Save(const std::string& path, Bytes fetched, const std::vector<u8>& cached) {
    return path.empty() || std::ranges::equal(fetched, cached) || File_WriteWhole(path, fetched) == FileError::None;
}

void SeedListCheck::tellEnd(const ListStatus& status) const {
    const char* outcome = status.source == ListSource::Fetched  ? "fetched"
                          : status.source == ListSource::Cached ? "not fetched, using the cached copy"
                                                                : m_texts.missing;
    ApLog_Print("[CustomTracks] Current Seed: %s %s%s%s\n", m_texts.name, outcome, status.text.empty() ? "" : ": ", status.text.c_str());
}

void SeedListCheck::run(bool isForced, const ListStatus& status, const std::string& address, const std::function<bool()>& start) {
    const bool isChecking = status.state == ListState::Checking;
    // The end of a fetch shows only as a change between two calls, so `m_wasChecking` must be
    // updated after this test.
    if (m_wasChecking && !isChecking) tellEnd(status);
    m_wasChecking = isChecking;
    const u64 seed = SeedNeeds_Binding();
    // `m_hasStarted` tells the initial `m_seed` of 0 from a seed with that value. A seed without a
    // missing track isn't remembered, so it is examined again at the next call.
    if (isChecking || (!isForced && m_hasStarted && seed == m_seed) || !SeedNeeds_HasMissingTrack()) return;
    // Noted before the attempt, so that a fetch that fails isn't repeated at each call.
    m_hasStarted = true;
    m_seed = seed;
    if (!isForced && status.source == ListSource::Fetched) return;
    // Set at once, so that even a fetch that ends before the next call gets its line in the log.
    m_wasChecking = start();
    if (m_wasChecking) ApLog_Print("[CustomTracks] Current Seed: checking the %s (%s)\n", m_texts.check, address.c_str());
}
