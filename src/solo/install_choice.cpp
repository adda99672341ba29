// Chooses between several installs of the same track revision for new seeds.
#include "solo/installed_tracks.h"
#include "solo/runtime_events.h"
#include "solo/runtime_files.h"
#include "solo/solo_folder.h"
#include "solo/track_pins.h"

#include "core/files.h"
#include "tracks/registry/track_registry.h"

#include <algorithm>
#include <limits>
#include <map>

using nlohmann::json;
using Kind = StorePublicationEntryKind;

namespace {

// Smaller than any real time, so an install with a file wins the comparison against one without.
constexpr i64 Never = std::numeric_limits<i64>::min();

// One installed package with what decides between it and its rivals. `InstallChoice` holds it by
// `unique_ptr`, because `newest` points at such objects and their addresses must not change.
struct Install {
    StorePublicationEntry entry;
    json files;
    std::string uuid;
    std::string identity;  // equal for installs with the same files, revision and present track key; empty: key and revision can't form a file name
    i64 installedAt;
    Install* newest = this;  // newest install with the same uuid and revision; may be this install itself
    bool isLeftOut = false;

    Install(StorePublicationEntry from, const std::string& assets) : entry(std::move(from)) {
        const json descriptor = json::parse(entry.descriptor, nullptr, false);
        files = SoloFolder_FilesOf(descriptor);
        uuid = Json_Text(descriptor, "uuid");
        installedAt = SoloFolder_ManifestTime(assets, entry.package);
        // Uses the canonical key, while `entry.trackKey` may be another one. Installs with
        // different keys in their entries can thus share an identity.
        const std::string name = SoloFolder_DescriptorFileName(TrackRegistry_CanonicalKey(entry.trackKey), entry.revision);
        if (!name.empty()) identity = name + '|' + files.dump();
    }
    // A copy's `newest` would still point at the original.
    Install(const Install&) = delete;

    std::string label() const { return entry.title + " (package " + entry.package.substr(0, 12) + ')'; }
    // The package decides between equal times, so the choice does not depend on the scan order.
    bool isOlderThan(const Install& other) const { return std::tie(installedAt, entry.package) < std::tie(other.installedAt, other.entry.package); }
    i64 publishedAt() const {  // when the install's file in the folder "solo" was written; `Never`: no file
        const std::string beside = SoloFolder_BesideFileName(entry.trackKey, entry.revision, SoloFolder_BuildText(files));
        // Looks for two names in two folders. A file counts only if it lists this install's files,
        // since another install may have written one under the same name; the latest time of the
        // matches is returned.
        i64 time = Never;
        for (const std::string& name : {SoloFolder_DescriptorFileName(entry.trackKey, entry.revision), beside})
            for (const char* const folder : {SoloFolder::Tracks, SoloFolder::NeedsLaps})
                if (SoloFolder_FilesOf(SoloFolder_ReadDescriptor(folder, name)) == files)
                    time = std::max(time, Plat_Stat(Solo_SoloPath(std::string(folder) + '/' + name)).modifiedNs);
        return time;
    }
};

// Takes the entries out of a publication and puts the chosen ones back. Call `keepNewest`,
// `keepOneOfEachName` and `apply` once and in this order: the second skips what the first left out
// and corrects its news, and until `apply` the publication's entries are moved-from. Notes go to
// the publication at once, while news wait in `m_news`.
class InstallChoice {
public:
    InstallChoice(StorePublication& publication, const std::string& assets) : m_publication(publication) {
        for (StorePublicationEntry& entry : publication.entries) m_installs.push_back(std::make_unique<Install>(std::move(entry), assets));
    }

    void keepNewest() {
        std::map<std::pair<std::string, std::string>, Install*> newest;  // by uuid and revision
        for (const auto& one : m_installs) {
            Install*& best = newest[{one->uuid, one->entry.revision}];
            if (!best || best->isOlderThan(*one)) best = one.get();
        }
        std::vector<const json*> keptFiles;
        for (const auto& one : m_installs) {
            // Installs without a uuid share a map key with others of their revision, though
            // nothing says they are the same track, so they stay their own `newest`.
            if (!one->uuid.empty()) one->newest = newest[{one->uuid, one->entry.revision}];
            if (one->newest == one.get()) keptFiles.push_back(&one->files);
        }
        // A separate loop, because a later install may be the one that keeps the files, so
        // `keptFiles` must be complete.
        for (const auto& one : m_installs) {
            if (one->newest == one.get()) continue;
            leaveOut(*one, one->newest->label() + " is the newest install of the same track");
            const bool areFilesKept = std::ranges::any_of(keptFiles, [&](const json* files) { return *files == one->files; });
            // Tells what became of the left-out install: a changed key hands over the uuid, and
            // the same key with files that no kept install has reports those files. If key and
            // files both stay, the note is enough.
            if (one->entry.trackKey != one->newest->entry.trackKey)
                tell(Kind::KeyHandover, *one, *one->newest, one->uuid);
            else if (!areFilesKept)
                tell(Kind::ReplacedFiles, *one, *one->newest, json{{"files", one->files}, {"uuid", one->uuid}}.dump());
        }
    }

    void keepOneOfEachName() {
        std::map<std::string, std::vector<Install*>> groups;
        std::vector<std::string> order;
        for (const auto& one : m_installs) {
            if (one->isLeftOut || one->identity.empty()) continue;
            std::vector<Install*>& group = groups[one->identity];
            // `order` keeps the sequence of the scan, which the map would sort by name.
            if (group.empty()) order.push_back(one->identity);
            group.push_back(one.get());
        }
        for (const std::string& identity : order)
            if (groups[identity].size() > 1) keepOwner(groups[identity]);
    }

    void apply() {
        m_publication.entries.clear();
        for (const auto& one : m_installs)
            if (!one->isLeftOut) m_publication.entries.push_back(std::move(one->entry));
        m_publication.entries.insert(m_publication.entries.end(), m_news.begin(), m_news.end());
    }

private:
    void leaveOut(Install& one, const std::string& reason) {
        one.isLeftOut = true;
        m_publication.notes.push_back("left " + one.label() + " out of Play Solo: " + reason);
    }
    void tell(Kind kind, const Install& one, const Install& kept, const std::string& what) {
        const StorePublicationEntry& from = one.entry;
        m_news.push_back({kind, from.trackKey, from.revision, what, from.title, from.package, kept.entry.package, kept.entry.trackKey});
    }

    // Keeps the install whose file in the folder "solo" was written last. If no install has a file there, keeps the newest one.
    void keepOwner(const std::vector<Install*>& group) {
        Install* owner = group[0];
        i64 ownerSince = owner->publishedAt();
        // A later time has to be strictly greater: for `Never`, 500 and 900 the third install
        // wins, for 500 and 500 the first.
        for (Install* const one : group)
            if (const i64 time = one->publishedAt(); time > ownerSince) {
                owner = one;
                ownerSince = time;
            }
        const bool isPublished = ownerSince != Never;
        if (!isPublished) owner = *std::ranges::max_element(group, [](const Install* a, const Install* b) { return a->isOlderThan(*b); });
        for (Install* const one : group) {
            // the group's installs with the same key write the same file
            if (one == owner || one->entry.trackKey == owner->entry.trackKey) continue;
            // News from `keepNewest` may name this install as the replacement. If B replaced A and
            // now loses to C, A's news must name C, because B is left out as well.
            for (StorePublicationEntry& news : m_news)
                if (news.replacingPackage == one->entry.package) {
                    news.replacingPackage = owner->entry.package;
                    news.replacingTrackKey = owner->entry.trackKey;
                }
            leaveOut(*one, one->identity + " belongs to " + owner->label() + ", " + (isPublished ? "which owns it now" : "the newest install"));
            tell(Kind::KeyHandover, *one, *owner, one->uuid);
        }
    }

    StorePublication& m_publication;
    std::vector<std::unique_ptr<Install>> m_installs;
    std::vector<StorePublicationEntry> m_news;
};

}  // namespace

void SoloInstalls_ChooseInstalls(StorePublication& publication, const std::string& assets) {
    InstallChoice choice(publication, assets);
    choice.keepNewest();
    choice.keepOneOfEachName();
    choice.apply();
}
