// Requests to join a room, and links like "vek-ap://connect?host=...&port=...&slot=...&room=...".
#pragma once
#include "core/types.h"
#include <string>
#include <string_view>

struct LaunchRequest {
    char host[120];  // host name, IPv4 address, or IPv6 address in brackets
    u32 port;
    char slot[64];
    char room[68];  // id of the room from the link; empty if the request was made from a server address
};
static_assert(sizeof(LaunchRequest) == 256);

enum class LaunchStatus {
    Accepted,
    NoRequest,
    Empty,
    TooLong,
    BadScheme,
    BadAuthority,
    HasFragment,
    BadQuery,
    BadEscape,
    DuplicateKey,
    UnknownKey,
    MissingKey,
    ControlCharacter,
    BadUtf8,
    BadHost,
    BadPort,
    BadSlot,
    BadRoom
};

LaunchStatus LaunchRequest_Parse(const char* link, LaunchRequest& out);  // `out` changes only when the link is accepted
const char* LaunchRequest_StatusText(LaunchStatus status);
std::string LaunchRequest_Format(const LaunchRequest& request);
// true: both requests lead to the same slot on the same server. Room ids count only if both requests have one
bool LaunchRequest_Equals(const LaunchRequest& a, const LaunchRequest& b);
bool LaunchRequest_FromAddress(std::string_view address, std::string_view slot, LaunchRequest& out);  // `address`: "host:port", also with ws:// or wss://

enum class LaunchArg { Other, Link, Connect };  // kinds of command line arguments. Connect: the word "connect", after which a link follows
LaunchArg LaunchArg_Classify(const char* argument);
