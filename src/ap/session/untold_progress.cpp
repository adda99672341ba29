/*
 * Keeps unconfirmed bosses and fruit on disk as the name of a single file: token 7, bosses 5 and
 * total 1200 give "untold-7-5-1200". `take` runs when a room is joined and merges what earlier
 * files tell into `g_session`; from then on `watch` lets `keep` replace the file when the progress
 * differs from it.
 */
#include "ap/session/untold_progress.h"
#include "ap/session/session.h"
#include <algorithm>
#include <charconv>
#include <utility>

static constexpr std::string_view Prefix = "untold";  // then the feed token, the bosses' bits and the bank's total

static u32 untoldBosses() { return g_session.flags.bossesWon.pending & Session_Bosses; }

// The whole total, not the difference: lifetime 1200 with server 1000 gives 1200. 0 means that
// nothing is untold.
static i64 untoldTotal() {
    const QuennaLedger& fruit = g_session.quenna;
    return fruit.merged && fruit.lifetime > fruit.server ? fruit.lifetime : 0;
}

static std::string nameOfFile(u64 room, u32 bosses, i64 total) {
    if (!bosses && !total) return {};
    return std::string(Prefix) + '-' + std::to_string(room) + '-' + std::to_string(bosses) + '-' + std::to_string(total);
}

void Session_RestoreProgress(u32 bosses, i64 banked) {
    FlagRecord& won = g_session.flags.bossesWon;
    won.known |= bosses & won.allowed;
    won.pending |= bosses & won.allowed;
    if (!banked) return;
    QuennaLedger& fruit = g_session.quenna;
    // `local` is added once and set to 0: lifetime 1000, banked 1200 and local 50 give 1250. A
    // second file with a lower total then changes nothing.
    fruit.lifetime = std::max(fruit.lifetime, banked) + std::exchange(fruit.local, 0);
    fruit.merged = true;
}

static bool restore(std::string_view name, u64 room) {
    u64 numbers[3]{};
    if (!name.starts_with(Prefix)) return false;
    name.remove_prefix(Prefix.size());
    for (u64& number : numbers) {
        if (!name.starts_with('-')) return false;
        const auto [end, error] = std::from_chars(name.data() + 1, name.data() + name.size(), number);
        if (error != std::errc()) return false;
        name.remove_prefix(std::size_t(end - name.data()));
    }
    const auto [token, bosses, total] = numbers;
    if (token != room) return false;
    Session_RestoreProgress(u32(bosses), i64(total));
    return true;
}

void UntoldProgress::take(const RoomAdmission::Room& joined, u64 token) {
    store.root = g_session.checks.pending.root;
    store.setRoom(joined.seed, g_session.checks.roomSlot, joined.team, joined.slot);
    room = token;
    std::vector<std::string> old;
    store.list(old);
    // Names that `restore` refuses, such as those with another token, leave the list and so stay
    // on disk.
    std::erase_if(old, [&](const std::string& name) { return !restore(name, token); });
    keep();
    for (const std::string& name : old)
        if (name != file) store.remove(name);
}

// Fruit is banked often, and as long as the line stands the room knows it a moment later.
void UntoldProgress::watch() {
    if (!g_session.line.admitted || untoldBosses() || !file.empty()) keep();
}

void UntoldProgress::keep() {
    const u32 nowBosses = untoldBosses();
    const i64 nowTotal = untoldTotal();
    if (store.room.empty() || (nowBosses == bosses && nowTotal == total)) return;
    std::string now = nameOfFile(room, nowBosses, nowTotal);
    // The new file comes before the old one goes, so an end in between leaves two, which `restore`
    // can merge. After a failure the fields stay unchanged, and the next call tries again.
    if (!now.empty() && !store.add(now)) return;
    if (!file.empty()) store.remove(file);
    file = std::move(now);
    bosses = nowBosses;
    total = nowTotal;
}
