// Checks texts in a seed's plan, such as digests and titles.
#pragma once
#include "ap/contract/plan_json.h"
#include <map>
#include <set>

bool ContentPlan_IsLowerHex(std::string_view text, std::size_t length);  // exactly `length` characters, all 0-9 or a-f
bool ContentPlan_IsDigest(const Json& value);                            // a text of 64 lower-case hex digits
bool ContentPlan_IsTrackKey(std::string_view text);      // like "corvel-point": up to 64 lower-case letters, digits and single hyphens between them
bool ContentPlan_IsRevisionText(std::string_view text);  // like "1.2.0-rc1": up to 64 letters, digits and "._+-"; begins with a letter or digit
bool ContentPlan_IsRoomTitle(std::string_view text);     // up to 105 bytes, without control characters, square brackets, or spaces at its ends
// True for a text of up to `longest` bytes that begins with the prefix and goes on after it. All characters must lie between `lowest` and '~'.
bool ContentPlan_IsPrintableText(const Json& value, std::size_t longest, std::string_view prefix, char lowest);

// Decimal numbers without leading zeros. `out` is unchanged if the result is false.
bool ContentPlan_ParseKeyNumber(std::string_view text, i32 lowest, i32 highest, i32& out);
bool ContentPlan_ParsePositiveDecimal(std::string_view text, i32& out);

// Titles of custom tracks in the names of checks. No two tracks may have the same title; upper and lower case make no difference.
struct RoomTitles {
    std::set<std::string> reserved;  // lower-case titles that only the disc's tracks, Malgrim Vortex and well-known custom tracks ("named_block") may have
    std::map<std::string, std::string> owners;  // lower-case title to id of the track
};
void ContentPlan_ClaimRoomTitle(RoomTitles& titles, std::string_view title, std::string_view owner);
