/*
 * Passes one link at a time between copies as a small text file. Putting a link writes `Pending`;
 * taking one renames that file to `Consuming`, reads it and deletes it. Both do this under the
 * lock of the folder, so neither sees the other's half-finished work. Whatever is read must pass a
 * strict parser and an age check before it reaches the caller.
 */
#include "ap/link/room_link_store.h"

#include <algorithm>
#include <charconv>
#include <cinttypes>

static constexpr const char *Pending = "pending.req", *Consuming = "consuming.req";
static constexpr std::size_t LongestFile = 3072, LongestField = 2049;
static constexpr i64 ClockDifferenceMs = 5000;

const char* RoomLinkStore_StatusText(LinkStoreStatus status) {
    // In the order of LinkStoreStatus; a new status needs its text at the same position.
    static constexpr const char* Texts[] = {
        "ok",
        "request handed to the running client",
        "request handed to the running client (replaced an older request)",
        "the same request is already waiting",
        "request received",
        "no request waiting",
        "request store busy",
        "request expired",
        "unreadable request dropped",
        "invalid request",
        "request store locked",
        "request store write failed",
    };
    const auto code = static_cast<std::size_t>(status);
    return code < std::size(Texts) ? Texts[code] : "request store error";
}

bool RoomLink_IsUsable(const RoomLinkRequest& link, i64 nowMs) {
    const i64 age = nowMs - link.createdMs;
    // Both ends are included: ages of -5,000 and 900,000 ms are usable, -5,001 and 900,001 are
    // not.
    return link.createdMs >= 0 && age >= -ClockDifferenceMs && age <= RoomLinkLifeMs;
}

std::string RoomLinkFile_Format(const RoomLinkRequest& link) {
    char head[96];
    // The head has at most 74 characters even with the longest numbers, so it fits. The token is
    // padded to 16 digits because isToken accepts no other length.
    std::snprintf(head, sizeof head, "vek-ap-link 1\ntoken %016" PRIx64 "\ncreated %" PRId64 "\nrequest ", link.token, link.createdMs);
    std::string text = head + LaunchRequest_Format(link.request) + '\n';
    // An empty result means that the link can't be stored; LinkStore_PutRequest reports it as
    // Invalid.
    return link.createdMs < 0 || text.size() > LongestFile ? std::string() : text;
}

// Puts what follows `prefix` in the next line into `field`, and removes the line from `text`. False: the next line has another form.
static bool takeField(std::string_view& text, std::string_view prefix, std::string_view& field) {
    const std::size_t end = text.find('\n');
    // An empty field is refused too, which isTime relies on when it reads the first character.
    if (!text.starts_with(prefix) || end == text.npos || end <= prefix.size() || end - prefix.size() > LongestField) return false;
    field = text.substr(prefix.size(), end - prefix.size());
    text.remove_prefix(end + 1);
    return true;
}

static bool isToken(std::string_view text) { return text.size() == 16 && text.find_first_not_of("0123456789abcdef") == text.npos; }

// 18 digits always fit into an i64. Signs and leading zeros are refused, so a time has a single
// valid spelling.
static bool isTime(std::string_view text) { return text.size() <= 18 && text.find_first_not_of("0123456789") == text.npos && (text == "0" || text[0] != '0'); }

bool RoomLinkFile_Parse(std::string_view text, RoomLinkRequest& out) {
    std::string_view version, token, created, link;
    // The link is later passed on as a C string, which a null character would cut short.
    if (text.size() > LongestFile || text.find('\0') != text.npos) return false;
    if (!takeField(text, "vek-ap-link ", version) || !takeField(text, "token ", token) || !takeField(text, "created ", created)) return false;
    if (!takeField(text, "request ", link) || !text.empty() || version != "1" || !isToken(token) || !isTime(created)) return false;
    RoomLinkRequest parsed = {};
    // The results of from_chars need no test, because isToken and isTime have already checked
    // digits and length.
    std::from_chars(token.data(), token.data() + token.size(), parsed.token, 16);
    std::from_chars(created.data(), created.data() + created.size(), parsed.createdMs);
    if (LaunchRequest_Parse(std::string(link).c_str(), parsed.request) != LaunchStatus::Accepted) return false;
    // Written last, so `out` keeps its old value if any check fails.
    out = parsed;
    return true;
}

static bool readLink(const StoreDir& store, const char* name, RoomLinkRequest& out, FileError& error) {
    const auto data = File_ReadWhole(Path_Join(store.path, name), LongestFile, &error);
    return data && RoomLinkFile_Parse({reinterpret_cast<const char*>(data->data()), data->size()}, out);
}

static bool exists(const StoreDir& store, const char* name) { return File_IsRegular(Path_Join(store.path, name)); }

// The caller must hold the lock, since the file is read and then replaced.
static LinkStoreStatus put(StoreDir& store, const RoomLinkRequest& link, const std::string& text, i64 nowMs) {
    RoomLinkRequest waiting;
    FileError error;
    const bool isReadable = readLink(store, Pending, waiting, error);
    // A usable equal link keeps its file and its older time; an expired one is overwritten, or the
    // new request would be lost with it.
    if (isReadable && LaunchRequest_Equals(waiting.request, link.request) && RoomLink_IsUsable(waiting, nowMs)) return LinkStoreStatus::AlreadyWaiting;
    if (File_WriteTextWhole(Path_Join(store.path, Pending), text) != FileError::None) return LinkStoreStatus::WriteFailed;
    // `error` comes from the read before the write. An expired or unreadable file therefore also
    // counts as replaced.
    return error == FileError::Missing ? LinkStoreStatus::Handed : LinkStoreStatus::Replaced;
}

LinkStoreStatus LinkStore_PutRequest(StoreDir& store, const RoomLinkRequest& link, i64 nowMs) {
    const std::string text = RoomLinkFile_Format(link);
    if (text.empty()) return LinkStoreStatus::Invalid;
    if (!StoreDir_Lock(store, true)) return LinkStoreStatus::Locked;
    const LinkStoreStatus status = put(store, link, text, nowMs);
    StoreDir_Unlock(store);
    return status;
}

// An interrupted call may have left a link in `Consuming`.
static LinkStoreStatus moveToConsuming(StoreDir& store) {
    const bool isPending = exists(store, Pending), wasLeft = exists(store, Consuming);
    // A leftover is taken when nothing newer is pending; otherwise the pending link wins and the
    // leftover is deleted.
    if (!isPending) return wasLeft ? LinkStoreStatus::Ok : LinkStoreStatus::NoneWaiting;
    if (wasLeft && !StoreDir_Delete(store, Consuming)) return LinkStoreStatus::WriteFailed;
    return Plat_Replace(Path_Join(store.path, Pending), Path_Join(store.path, Consuming)) ? LinkStoreStatus::Ok : LinkStoreStatus::WriteFailed;
}

LinkStoreStatus LinkStore_TakeRequest(StoreDir& store, RoomLinkRequest& out, i64 nowMs) {
    // Spares the frequent polling the lock when there is nothing to take. moveToConsuming looks
    // again under the lock, because the files may have changed in between.
    if (!exists(store, Pending) && !exists(store, Consuming)) return LinkStoreStatus::NoneWaiting;
    if (!StoreDir_Lock(store, false)) return LinkStoreStatus::Busy;
    LinkStoreStatus status = moveToConsuming(store);
    RoomLinkRequest link;
    if (status == LinkStoreStatus::Ok) {
        FileError error;
        const bool isReadable = readLink(store, Consuming, link, error);
        // Deleted even if unreadable or expired, so that a bad file isn't reported at every poll.
        StoreDir_Delete(store, Consuming);
        status = !isReadable ? LinkStoreStatus::Unreadable : RoomLink_IsUsable(link, nowMs) ? LinkStoreStatus::Received : LinkStoreStatus::Expired;
    }
    StoreDir_Unlock(store);
    if (status == LinkStoreStatus::Received) out = link;
    return status;
}
