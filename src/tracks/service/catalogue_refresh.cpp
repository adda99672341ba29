/*
 * Builds one catalogue from the track service's list and the repository's index. The service comes
 * first, because the repository's rows are merged into its result. The two can fail independently,
 * and the rows known before are split by origin so that each source has its own fallback. A
 * service failure is kept as a message and thrown only if the catalogue ends up empty, while a
 * repository failure is just logged.
 */
#include "tracks/service/catalogue_refresh.h"

#include "core/log.h"
#include "core/refusal.h"
#include "tracks/registry/track_registry.h"
#include "tracks/service/catalogue_source.h"
#include "tracks/service/service_http.h"

#include <cstdio>
#include <nlohmann/json.hpp>
#include <set>

using Json = nlohmann::json;

static constexpr std::size_t MostServiceBytes = 4 << 20, MostIndexBytes = 1 << 20, RowsOfPage = 100;
static constexpr int MostPages = 11;
static constexpr const char* PagePath = "/api/v3/tracks?per_page=100&include_standards=0&include_events=0&include_downloads=1&page=";

// A number outside 1 to 11 gives 0, which the caller refuses both as current page and as total: a
// total of 12 pages becomes 0. A missing number or another type throws here.
static int pageNumber(const Json& meta, const char* name) {
    Refuse_If(!meta.is_object() || !meta.contains(name) || !meta[name].is_number_integer(), "Invalid Dedav pagination");
    const Json& number = meta[name];
    return number >= 1 && number <= MostPages ? number.get<int>() : 0;
}

static void appendRows(Json& document, Json& page) {
    Json& rows = page["data"];
    Json& all = document["data"];
    // The sizes are checked before a row is moved, so `document` never exceeds the catalogue's
    // limit.
    Refuse_If(!rows.is_array() || rows.size() > RowsOfPage || all.size() + rows.size() > MostCatalogueRows, "Invalid Dedav page size");
    for (Json& row : rows) all.push_back(std::move(row));
}

static Json fetchPages() {
    Json document = {{"data", Json::array()}};
    std::size_t received = 0;
    // The number of pages is unknown until the first answer, so page 1 is let through by its own
    // test. With a total of 3, the loop then fetches pages 2 and 3.
    for (int page = 1, pages = 0; page == 1 || page <= pages; ++page) {
        const std::vector<u8> body = TrackService_GetFromService(PagePath + std::to_string(page), MostServiceBytes);
        // The limit given to the request covers one page, so the sum is checked as well: together
        // the pages may have 4 MiB.
        received += body.size();
        Refuse_If(received > MostServiceBytes, "Dedav catalogue exceeds this client's capacity");
        Json answer = ServiceJson_Parse(body);
        Refuse_If(!answer.is_object(), "Invalid Dedav pagination");
        const Json meta = answer.value("meta", Json());
        Refuse_If(pageNumber(meta, "current_page") != page, "Invalid Dedav pagination");
        const int total = pageNumber(meta, "total_pages");
        // A total that differs from the previous page's means the list changed between requests,
        // so joining the pages could lose or repeat rows.
        Refuse_If(!total || (pages && total != pages), "Dedav catalogue changed during refresh; retry");
        pages = total;
        appendRows(document, answer);
    }
    return document;
}

static Json readServiceDocument() {
    if (!TrackCatalogue_DevFolder()) return fetchPages();
    const auto data = Refusal_Catch(nullptr, [] { return TrackCatalogue_ReadSource("dedav.json", MostServiceBytes); });
    // A developer folder without a readable list gives an empty catalogue, so work on the
    // repository alone is possible.
    return data.empty() ? Json{{"data", Json::array()}} : ServiceJson_Parse(data);
}

static void matchRegistry(CustomDedavRevision& row) {
    // Rows that have a status text are left without a registry match.
    if (!row.status.empty()) return;
    TrackFilePair files = {row.lev.sha256, row.vrm.sha256, static_cast<u32>(row.lev.size), static_cast<u32>(row.vrm.size)};
    const auto race = TrackRegistry_FindRelicByDedav({row.trackId, row.lev.id, row.vrm.id, "", ""}, files);
    if (race) TrackCatalogue_SetRegistryMatch(row, *race, files.levSha256, files.vrmSha256);
}

static void noteAuthors(const TrackCatalogue& catalogue) {
    std::set<i32> noted;
    for (const CustomDedavRevision& row : catalogue) {
        // A track is noted at its first row and again at a current row. For the rows old, current,
        // old, the first notes NotStated, the second replaces that with its real permission, and
        // the third is skipped, so it can't undo it.
        if (!noted.insert(row.trackId).second && !row.isCurrent) continue;
        Consent_NoteServiceTrack(row.trackId, row.authorId, row.isCurrent ? row.permission : DedavPermission::NotStated);
    }
}

static void readService(const std::string& registryCachePath, TrackCatalogue& catalogue) {
    // The rows are stored before the registry is asked, so if a later step throws, the caller
    // still has the new list.
    catalogue = TrackCatalogue_ParseService(readServiceDocument());
    TrackRegistry_StartCheck(registryCachePath);
    // The matching below looks tracks up in the registry, so it has to wait for this check.
    TrackRegistry_CheckAndWait(registryCachePath);
    for (CustomDedavRevision& row : catalogue) matchRegistry(row);
    noteAuthors(catalogue);
}

static void readRepository(TrackCatalogue& catalogue) {
    TrackCatalogue_MergeRepositoryIndex(catalogue, ServiceJson_Parse(TrackCatalogue_ReadSource("index.json", MostIndexBytes)));
}

// Merges the repository's rows that were known before the refresh, or none of them if the catalogue has no room for all.
static void keepRepository(TrackCatalogue& catalogue, TrackCatalogue before) {
    try {
        TrackCatalogue_MergeRepository(catalogue, std::move(before));
    } catch (const Refusal& failure) { ApLog_Print("[Tracks] catalogue: %s\n", failure.what()); }
}

CatalogueResult TrackCatalogue_Refresh(const std::string& registryCachePath, const TrackCatalogue& before) {
    CatalogueResult result;
    TrackCatalogue service, repository;
    for (const CustomDedavRevision& row : before) (row.isFromRepository ? repository : service).push_back(row);
    try {
        readService(registryCachePath, result.catalogue);
    } catch (const std::exception& failure) {
        result.message = failure.what();
        // Rows that were parsed before the failure are newer than the old ones and are kept.
        if (result.catalogue.empty()) result.catalogue = std::move(service);
    }
    try {
        readRepository(result.catalogue);
    } catch (const std::exception& failure) {
        ApLog_Print("[Tracks] catalogue: %s\n", failure.what());
        keepRepository(result.catalogue, std::move(repository));
    }
    // An empty catalogue without a message is a valid result; with one, there is nothing to show
    // but the failure.
    if (result.catalogue.empty() && !result.message.empty()) throw Refusal(result.message);
    if (!result.message.empty()) ApLog_Print("[Dedav] catalogue: %s\n", result.message.c_str());
    return result;
}
