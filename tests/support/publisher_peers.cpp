/*
 * Answers the program's requests from a table that maps paths to prepared answers. Both servers
 * call the same `answer`, so they share the table and the counts of requests, and a lock guards
 * both. The `put` methods fill the table, also while the servers are running. `PeerTrack`
 * describes its files in `rows` and offers them in `publish`; both build the same paths, so that
 * the listed addresses lead to the files.
 */
#include "tests/support/publisher_peers.h"

#include "core/digest.h"
#include "core/publisher_settings.h"

#include <algorithm>

using Json = nlohmann::json;

static const std::string Service(Publisher::TrackServiceHost), Files(Publisher::RawFileHost);

// The servers are the last members, so the lock and the tables exist before a request can arrive,
// and are destroyed only after the servers.
PublisherPeers::PublisherPeers()
    : m_service(Service, [this](const std::string& request, const HttpsPeer::Send& send) { return answer(request, send); }),
      m_files(Files, [this](const std::string& request, const HttpsPeer::Send& send) { return answer(request, send); }) {
    m_service.serve(Service);
    m_files.serve(Files);
}

Json PublisherPeers::hosts() const {
    return {{Service, {{"port", m_service.port()}, {"authority", m_service.authorityFile()}}},
            {Files, {{"port", m_files.port()}, {"authority", m_files.authorityFile()}}}};
}

void PublisherPeers::put(const std::string& path, std::string body) {
    const std::lock_guard held(m_lock);
    m_answers[path] = {HttpsPeer::ok(body)};
}
void PublisherPeers::putRaw(const std::string& path, std::string answer) {
    const std::lock_guard held(m_lock);
    m_answers[path] = {std::move(answer), true};
}
// The path then gets the 404 answer, but its count for `asked` remains.
void PublisherPeers::remove(const std::string& path) {
    const std::lock_guard held(m_lock);
    m_answers.erase(path);
}
// Counts the requests to both hosts together, including those that got a 404 answer.
int PublisherPeers::asked(const std::string& path) const {
    const std::lock_guard held(m_lock);
    const auto found = m_asked.find(path);
    return found == m_asked.end() ? 0 : found->second;
}

// Returns whether the connection stays open. The path begins after "GET " and ends before the next
// space, so it includes the query: "GET /a?page=2 HTTP/1.1" gives "/a?page=2".
bool PublisherPeers::answer(const std::string& request, const HttpsPeer::Send& send) {
    const std::string path = request.substr(4, request.find(' ', 4) - 4);
    // The length of 0 tells the client that the answer is complete, since the connection stays
    // open.
    Answer answer = {"HTTP/1.1 404 Not Found\r\nContent-Length: 0\r\n\r\n"};
    {
        const std::lock_guard held(m_lock);
        ++m_asked[path];
        // Copies the answer, so that it can be sent after the lock is released. A slow client then
        // doesn't hold up `put` or the other server.
        if (const auto found = m_answers.find(path); found != m_answers.end()) answer = found->second;
    }
    return send(answer.text) && !answer.closes;
}

void PublisherPeers::putRegistry(const Json& registry) { put(std::string(Publisher::RegistryPath) + "registry.json", registry.dump()); }
void PublisherPeers::putConsent(const Json& consent) { put(std::string(Publisher::RegistryPath) + "consent.json", consent.dump()); }
// Replaces the whole consent file, so a second call withdraws the first author's permission.
void PublisherPeers::allowAuthor(int id) {
    putConsent({{"format", 1}, {"authors", {{{"dedav_author_id", id}, {"client_listing", {{"status", "granted"}, {"scope", "all_dedav_tracks"}}}}}}});
}

// The table is searched for the whole text, so the program must ask with exactly these parameters
// in this order.
std::string PublisherPeers::cataloguePage(std::size_t page) {
    return "/api/v3/tracks?per_page=100&include_standards=0&include_events=0&include_downloads=1&page=" + std::to_string(page);
}
void PublisherPeers::putCatalogue(const Json& tracks) {
    constexpr std::size_t PerPage = 100;
    // Rounds up, but gives at least one page, so that an empty catalogue is a valid answer and not
    // a 404. For example, 100 tracks need one page and 101 need two, the second with a single row.
    const std::size_t pages = std::max<std::size_t>((tracks.size() + PerPage - 1) / PerPage, 1);
    for (std::size_t page = 1; page <= pages; ++page) {
        Json rows = Json::array();
        for (std::size_t i = (page - 1) * PerPage; i < std::min(page * PerPage, tracks.size()); ++i) rows.push_back(tracks[i]);
        put(cataloguePage(page), Json{{"data", rows}, {"meta", {{"current_page", page}, {"total_pages", pages}}}}.dump());
    }
}

Json PeerTrack::rows(int apiVersion) const {
    Json rows = Json::array();
    const auto add = [&](const char* type, int fileId, const std::vector<unsigned char>& data) {
        if (data.empty()) return;
        // For the level file of track 1, this is /api/v3/tracks/1/downloads/11 in version 3.
        const std::string path = "/api/v" + std::to_string(apiVersion) + "/tracks/" + std::to_string(id) + "/downloads/" + std::to_string(fileId);
        rows.push_back({{"id", fileId},
                        {"type", type},
                        {"version", version},
                        {"is_current", true},
                        {"download_url", path},
                        {"file_size", data.size()},
                        {"crc32_hash", Crc32_Of(data)},
                        {"sha256_hash", Sha256_Hex(data)}});
    };
    add("lev", levId(), lev);
    add("vrm", vrmId(), vrm);
    add("sca", scaId(), sca);
    return rows;
}

Json PeerTrack::row() const {
    return {{"id", id},          {"name", name},   {"author", "Somebody"}, {"author_id", author},
            {"is_active", true}, {"type", "race"}, {"lap_count", 3},       {"downloads", rows(3)}};
}

// Offers each file under both versions of the interface, because `rows` writes the version into
// the address.
void PeerTrack::publish(PublisherPeers& peers) const {
    const std::string base = "/tracks/" + std::to_string(id) + "/downloads";
    for (const char* version : {"/api/v2", "/api/v3"}) {
        peers.put(version + base + "/" + std::to_string(levId()), lev);
        peers.put(version + base + "/" + std::to_string(vrmId()), vrm);
        peers.put(version + base + "/" + std::to_string(scaId()), sca);
    }
    peers.put("/api/v2" + base, Json{{"data", rows(2)}}.dump());
}

// Builds the file from a mark of 4 bytes and three chunks, each with a tag of 4 bytes, a size of 4
// bytes and the data.
std::vector<unsigned char> SmallSca() {
    std::string file = "SCA\1";
    const auto add = [&](const char* tag, std::string data) {
        const std::uint32_t size = static_cast<std::uint32_t>(data.size());
        file.append(tag).append(reinterpret_cast<const char*>(&size), 4).append(data);
        // Pads with zeros to a multiple of 4, which the size doesn't include. The 2 bytes of SIZE,
        // for example, end at 2,086, so the next chunk begins at 2,088.
        file.resize((file.size() + 3) & ~std::size_t(3));
    };
    std::string bank = "\1";
    bank.resize(2048 + 16);  // 2,048 bytes of header, then one sample of 16 bytes
    add("BANK", bank);
    // The length is given because the text contains zero bytes, at which a string made from a
    // plain literal would end. The same holds for the song below.
    add("SIZE", std::string("\2\0", 2));
    // One song with one track, which waits for one tick and ends.
    add("CSEQ", std::string("\x20\0\0\0\0\0\1\0"
                            "\0\0"
                            "\0\0"
                            "\0\1\0\0\0\0"
                            "\0\0"
                            "\0\0"
                            "\1\3",
                            24) +
                    std::string(8, '\0'));
    return {file.begin(), file.end()};
}
