/*
 * Turns links and server addresses into a LaunchRequest, whose texts have a fixed size and end
 * with a zero. LaunchRequest_Parse cuts off scheme and authority and hands the rest to readQuery.
 * That splits it into pairs; takePair decodes each pair and lets the function for its key store
 * the value in a Query. Only when all four keys are there and the host is well formed does
 * requestOf build the result. The first check that fails decides the status, and nothing is kept
 * between calls.
 */
#include "ap/link/launch.h"

#include "core/text.h"
#include <algorithm>
#include <cstring>

static constexpr std::string_view Scheme = "vek-ap://", Authority = "connect", WhiteSpace = " \t\n\v\f\r";
// The link is measured in raw bytes, while the limits for keys and values count decoded bytes.
// Host, slot and room stay below the array sizes in LaunchRequest, so a zero always follows the
// text.
static constexpr std::size_t LongestLink = 2048, LongestKey = 15, LongestHost = 116, LongestValue = 116, LongestSlot = 63, LongestRoom = 64;

static bool isLetter(char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); }
static int hexValue(char c) { return Str_IsDigit(c) ? c - '0' : c >= 'a' && c <= 'f' ? c - 'a' + 10 : c >= 'A' && c <= 'F' ? c - 'A' + 10 : -1; }

const char* LaunchRequest_StatusText(LaunchStatus status) {
    static constexpr const char* Texts[] = {
        "accepted",
        "no request",
        "empty request or required field",
        "request or field exceeds its byte limit",
        "unexpected scheme",
        "unexpected authority",
        "fragment not allowed",
        "malformed query",
        "malformed percent escape",
        "duplicate query key",
        "unknown query key",
        "missing query key",
        "control character not allowed",
        "invalid UTF-8",
        "invalid host",
        "invalid port",
        "invalid slot",
        "invalid room",
    };
    // A negative code becomes a huge number here, so one comparison covers both ends. The texts
    // stand in the order of LaunchStatus.
    const auto code = static_cast<std::size_t>(status);
    return code < std::size(Texts) ? Texts[code] : "rejected";
}

namespace {
struct Field {  // a key or value from the link, with escapes like %20 decoded
    char bytes[LongestValue];
    std::size_t length;
    std::string_view text() const { return {bytes, length}; }
};
struct Query {
    Field host, slot, room;
    u32 port;
    bool seen[4];
};
}  // namespace

// Characters are checked after decoding, so %0A is refused like a raw line feed. For %20, high is
// 2 and low is 0, which gives 32, a space. A plus sign stays a plus sign. On failure `out` may
// hold part of the text.
static LaunchStatus decode(std::string_view field, std::size_t limit, Field& out) {
    out.length = 0;
    for (std::size_t i = 0; i < field.size(); ++i) {
        char c = field[i];
        if (c == '%') {
            const int high = i + 2 < field.size() ? hexValue(field[i + 1]) : -1, low = i + 2 < field.size() ? hexValue(field[i + 2]) : -1;
            if (high < 0 || low < 0) return LaunchStatus::BadEscape;
            c = static_cast<char>(high << 4 | low);
            i += 2;
        }
        if (static_cast<u8>(c) < 32 || c == 127) return LaunchStatus::ControlCharacter;
        if (out.length == limit) return LaunchStatus::TooLong;
        out.bytes[out.length++] = c;
    }
    // Waits for the whole text because one character can be spread over several escapes, as in
    // %C3%A9.
    return Utf8_IsValid(out.text()) ? LaunchStatus::Accepted : LaunchStatus::BadUtf8;
}

static u32 portOf(std::string_view text) {  // 0: the text is no port
    u32 port = 0;
    // Five digits give 99999 at most, which can't overflow. Leading zeros count too: "00080" is
    // 80, but "000080" is refused.
    if (text.empty() || text.size() > 5 || !std::all_of(text.begin(), text.end(), Str_IsDigit)) return 0;
    for (const char c : text) port = port * 10 + static_cast<u32>(c - '0');
    return port <= 65535 ? port : 0;
}

static LaunchStatus takeHost(const Field& value, Query& query) {
    if (!value.length) return LaunchStatus::Empty;
    query.host = value;
    return LaunchStatus::Accepted;
}

static LaunchStatus takePort(const Field& value, Query& query) {
    query.port = portOf(value.text());
    return query.port ? LaunchStatus::Accepted : LaunchStatus::BadPort;
}

static LaunchStatus takeSlot(const Field& value, Query& query) {
    const std::string_view text = value.text();
    if (text.empty()) return LaunchStatus::Empty;
    if (text.size() > LongestSlot) return LaunchStatus::TooLong;
    if (WhiteSpace.find(text.front()) != text.npos || WhiteSpace.find(text.back()) != text.npos) return LaunchStatus::BadSlot;
    query.slot = value;
    return LaunchStatus::Accepted;
}

static LaunchStatus takeRoom(const Field& value, Query& query) {
    if (!value.length) return LaunchStatus::Empty;
    if (value.length > LongestRoom) return LaunchStatus::TooLong;
    if (value.text().find_first_of("/\\@") != std::string_view::npos) return LaunchStatus::BadRoom;
    query.room = value;
    return LaunchStatus::Accepted;
}

static LaunchStatus takePair(std::string_view pair, Query& query) {
    static constexpr struct {
        std::string_view key;
        LaunchStatus (*take)(const Field&, Query&);
    } Keys[] = {{"host", takeHost}, {"port", takePort}, {"slot", takeSlot}, {"room", takeRoom}};

    // Only the first equals sign separates, so `slot=a=b` gives the slot "a=b".
    const std::size_t equals = pair.find('=');
    if (equals == pair.npos || equals == 0) return LaunchStatus::BadQuery;
    Field key, value;
    if (const LaunchStatus status = decode(pair.substr(0, equals), LongestKey, key); status != LaunchStatus::Accepted) return status;
    if (const LaunchStatus status = decode(pair.substr(equals + 1), LongestValue, value); status != LaunchStatus::Accepted) return status;
    const auto known = std::find_if(std::begin(Keys), std::end(Keys), [&](const auto& row) { return row.key == key.text(); });
    if (known == std::end(Keys)) return LaunchStatus::UnknownKey;
    // The row's position in Keys selects the flag, so `seen` needs one element for each row.
    bool& seen = query.seen[known - Keys];
    if (seen) return LaunchStatus::DuplicateKey;
    seen = true;
    return known->take(value, query);
}

static LaunchStatus readQuery(std::string_view text, Query& query) {
    if (text.empty()) return LaunchStatus::MissingKey;
    for (;;) {
        // Without another & the rest is the last pair. A & at the end leaves an empty pair, which
        // takePair answers with BadQuery.
        const std::size_t end = text.find('&');
        if (const LaunchStatus status = takePair(text.substr(0, end), query); status != LaunchStatus::Accepted) return status;
        if (end == text.npos) break;
        text.remove_prefix(end + 1);
    }
    return std::all_of(std::begin(query.seen), std::end(query.seen), [](bool seen) { return seen; }) ? LaunchStatus::Accepted : LaunchStatus::MissingKey;
}

static bool isIpv6(std::string_view host) {
    if (host.size() < 4 || host.back() != ']') return false;
    const std::string_view inside = host.substr(1, host.size() - 2);
    return inside.find(':') != inside.npos && std::all_of(inside.begin(), inside.end(), [](char c) { return hexValue(c) >= 0 || c == ':' || c == '.'; });
}

static bool isLabel(std::string_view label) {
    return !label.empty() && std::all_of(label.begin(), label.end(), [](char c) { return isLetter(c) || Str_IsDigit(c) || c == '-' || c == '_'; });
}

static bool isByte(std::string_view label) {
    int value = 0;
    for (const char c : label) value = value * 10 + (c - '0');
    return label.size() <= 3 && value <= 255;
}

static bool isHost(std::string_view host) {
    if (host.starts_with('[')) return isIpv6(host);
    const bool isNumeric = host.find_first_not_of("0123456789.") == host.npos;
    int labels = 0;
    for (std::size_t start = 0, end = 0; end != host.npos; start = end + 1, ++labels) {
        end = host.find('.', start);
        // A dot at the end of the host leaves an empty last label, which isLabel refuses.
        const std::string_view label = host.substr(start, end == host.npos ? end : end - start);
        if (!isLabel(label) || (isNumeric && !isByte(label))) return false;
    }
    return !isNumeric || labels == 4;
}

// Writes no zero at the end; the zeroed request in requestOf supplies it.
template <std::size_t size> static void put(char (&to)[size], std::string_view text) { text.copy(to, size - 1); }

static LaunchRequest requestOf(std::string_view host, u32 port, std::string_view slot, std::string_view room) {
    LaunchRequest request = {};
    put(request.host, host);
    request.port = port;
    put(request.slot, slot);
    put(request.room, room);
    return request;
}

LaunchStatus LaunchRequest_Parse(const char* link, LaunchRequest& out) {
    if (!link) return LaunchStatus::NoRequest;
    std::string_view text = link;
    if (text.empty()) return LaunchStatus::Empty;
    if (text.size() > LongestLink) return LaunchStatus::TooLong;
    if (!text.starts_with(Scheme)) return LaunchStatus::BadScheme;
    text.remove_prefix(Scheme.size());
    // Must be tested here, because decode would accept a # as part of a value. The escape %23
    // still gets one into a slot.
    if (text.find('#') != text.npos) return LaunchStatus::HasFragment;
    const std::size_t question = text.find('?');
    if (question == text.npos) return LaunchStatus::BadQuery;
    std::string_view authority = text.substr(0, question);
    if (authority.ends_with('/')) authority.remove_suffix(1);
    if (authority != Authority) return LaunchStatus::BadAuthority;

    Query query = {};
    if (const LaunchStatus status = readQuery(text.substr(question + 1), query); status != LaunchStatus::Accepted) return status;
    // The host is checked after the whole query, so a missing key is reported before a bad host.
    if (!isHost(query.host.text())) return LaunchStatus::BadHost;
    out = requestOf(query.host.text(), query.port, query.slot.text(), query.room.text());
    return LaunchStatus::Accepted;
}

std::string LaunchRequest_Format(const LaunchRequest& request) {
    return std::string(Scheme) + std::string(Authority) + "?host=" + Url_PercentEncode(request.host) + "&port=" + std::to_string(request.port) +
           "&slot=" + Url_PercentEncode(request.slot) + "&room=" + Url_PercentEncode(request.room);
}

bool LaunchRequest_Equals(const LaunchRequest& a, const LaunchRequest& b) {
    // A missing room matches any room, so equality doesn't carry over: a request without a room
    // equals one with room x and one with room y, though these two differ. Don't use it to group
    // requests.
    const bool sameRoom = !*a.room || !*b.room || !std::strcmp(a.room, b.room);
    return a.port == b.port && Str_EqualsNoCase(a.host, b.host) && !std::strcmp(a.slot, b.slot) && sameRoom;
}

bool LaunchRequest_FromAddress(std::string_view address, std::string_view slot, LaunchRequest& out) {
    for (const std::string_view scheme : {"ws://", "wss://"})
        if (address.starts_with(scheme)) {
            address.remove_prefix(scheme.size());
            break;
        }
    // One WebSocket scheme is already cut off, so another "://" means a different kind of address,
    // such as http.
    if (address.find("://") != address.npos || slot.size() > LongestSlot) return false;
    // An IPv6 address contains colons itself, so its end is found by the bracket. In "[::1]:4000"
    // the bracket is at 4, and hostEnd then moves on to 5, the colon before the port.
    std::size_t hostEnd = address.find(address.starts_with('[') ? ']' : ':');
    if (hostEnd == address.npos) return false;
    if (address[hostEnd] == ']') ++hostEnd;
    if (hostEnd == 0 || hostEnd > LongestHost || hostEnd >= address.size() || address[hostEnd] != ':') return false;
    std::string_view port = address.substr(hostEnd + 1);
    if (port.ends_with('/')) port.remove_suffix(1);
    while (port.size() > 1 && port.front() == '0') port.remove_prefix(1);
    // Zeros in front are gone by now, so "0004000" fits into the five digits of portOf. A single
    // "0" is kept and refused.
    const u32 number = portOf(port);
    if (!number) return false;
    out = requestOf(address.substr(0, hostEnd), number, slot, {});
    return true;
}

LaunchArg LaunchArg_Classify(const char* argument) {
    if (!argument) return LaunchArg::Other;
    // The scheme alone decides; whether the link is complete shows only in LaunchRequest_Parse.
    if (std::string_view(argument).starts_with(Scheme)) return LaunchArg::Link;
    return std::strcmp(argument, "connect") ? LaunchArg::Other : LaunchArg::Connect;
}
