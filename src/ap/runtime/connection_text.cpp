/*
 * Turns the session's connection status into a short text for the menus. Known refusal codes get a
 * plain explanation, other errors keep the server's text, and long addresses are shortened. A
 * separate function cuts the useful end out of a status about mismatched builds.
 */
#include "ap/runtime/connection_text.h"

#include "ap/session/ap_session.h"

#include <string_view>

namespace {
struct Refusal {
    std::string_view code;
    const char* text;
};
constexpr Refusal Refusals[] = {{"InvalidSlot", "Slot not found; case matters"},
                                {"InvalidGame", "That player has another game in this room"},
                                {"IncompatibleVersion", "The server wants another version of this program"},
                                {"InvalidPassword", "Wrong password"}};

std::string failure() {
    std::string text = ApSession_GetStatusText();
    for (const Refusal& refusal : Refusals)
        if (text.find(refusal.code) != text.npos) return refusal.text;
    // For a text that is empty or all spaces the search gives npos, and npos + 1 is 0, so
    // everything is erased and the general message follows.
    text.erase(text.find_last_not_of(' ') + 1);
    return text.empty() ? "Connection error" : "Error: " + text;
}

std::string unreachable() {
    constexpr std::size_t Longest = 16, Cut = 14;
    const std::string& address = ApSession_GetDisplayAddress();
    if (address.empty()) return "Cannot reach server, retrying";
    // A cut address is exactly as long as the longest uncut one: 14 characters and two dots make
    // 16.
    return "Cannot reach " + (address.size() > Longest ? address.substr(0, Cut) + ".." : address) + ", retrying";
}
}  // namespace

std::string ApUi_ConnectionStatusText() {
    switch (ApSession_GetConnectionStatus()) {
    case ApStatus::None:
    case ApStatus::Resting: return "Not connected";
    case ApStatus::Connecting: return "Connecting...";
    case ApStatus::Connected: return "Connected";
    case ApStatus::Failed: return failure();
    case ApStatus::Unreachable: return unreachable();
    case ApStatus::GaveUp: return ApSession_GetStatusText().empty() ? "Auto-retry stopped, connect again" : ApSession_GetStatusText();
    }
    return {};
}

std::string RoomBuild_MismatchSuffix(const std::string& status) {
    constexpr std::string_view Separator = ". ", Own = "THIS BUILD ";
    const bool isMismatch = status.starts_with("Error: GENERATED WITH ") || status.starts_with("Error: ROOM BUILD ");
    const std::size_t at = isMismatch ? status.find(std::string(Separator) + std::string(Own)) : status.npos;
    // Skips the separator alone: "Error: ROOM BUILD 5. THIS BUILD 4" gives "THIS BUILD 4".
    return at == status.npos ? "" : status.substr(at + Separator.size());
}
