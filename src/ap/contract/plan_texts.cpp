/*
 * Decides whether texts have the exact form a plan may use. The checks for digests, keys,
 * revisions and titles only answer yes or no, and the number parsers also deliver a value.
 * ContentPlan_ClaimRoomTitle differs: it refuses the plan itself and records titles in the
 * caller's RoomTitles, so its result depends on earlier claims.
 */
#include "ap/contract/plan_texts.h"

#include "core/text.h"

#include <algorithm>
#include <charconv>

static constexpr std::size_t LongestKey = 64, LongestRoomTitle = 105, DigestLength = 64;
// Letters are looked up in these lists, so the result doesn't depend on the locale, and bytes of
// accented letters don't count.
static constexpr std::string_view LowerCase = "abcdefghijklmnopqrstuvwxyz", UpperCase = "ABCDEFGHIJKLMNOPQRSTUVWXYZ";

static bool isLower(char c) { return LowerCase.find(c) != LowerCase.npos; }
static bool isLetterOrDigit(char c) { return Str_IsDigit(c) || isLower(c) || UpperCase.find(c) != UpperCase.npos; }

bool ContentPlan_IsLowerHex(std::string_view text, std::size_t length) {
    return text.size() == length && text.find_first_not_of("0123456789abcdef") == text.npos;
}

bool ContentPlan_IsDigest(const Json& value) { return value.is_string() && ContentPlan_IsLowerHex(value.get_ref<const std::string&>(), DigestLength); }

bool ContentPlan_IsTrackKey(std::string_view text) {
    const auto isAllowed = [](char c) { return isLower(c) || Str_IsDigit(c) || c == '-'; };
    return !text.empty() && text.size() <= LongestKey && std::all_of(text.begin(), text.end(), isAllowed) && !text.starts_with('-') && !text.ends_with('-') &&
           text.find("--") == text.npos;
}

bool ContentPlan_IsRevisionText(std::string_view text) {
    const auto isAllowed = [](char c) { return isLetterOrDigit(c) || std::string_view("._+-").find(c) != std::string_view::npos; };
    // The test for an empty text must come before text[0] is read.
    return !text.empty() && text.size() <= LongestKey && isLetterOrDigit(text[0]) && std::all_of(text.begin(), text.end(), isAllowed);
}

bool ContentPlan_IsRoomTitle(std::string_view text) {
    return !text.empty() && text.size() <= LongestRoomTitle && Text_IsPrintable(text) && text.find_first_of("[]") == text.npos && !text.starts_with(' ') &&
           !text.ends_with(' ');
}

bool ContentPlan_IsPrintableText(const Json& value, std::size_t longest, std::string_view prefix, char lowest) {
    if (!value.is_string()) return false;
    const std::string& text = value.get_ref<const std::string&>();
    // Bytes beyond ASCII fail whether char is signed or not: they are either negative and below
    // `lowest`, or above '~'.
    const auto isAllowed = [lowest](char c) { return c >= lowest && c <= '~'; };
    return text.size() <= longest && text.starts_with(prefix) && text.size() > prefix.size() && std::all_of(text.begin(), text.end(), isAllowed);
}

bool ContentPlan_ParseKeyNumber(std::string_view text, i32 lowest, i32 highest, i32& out) {
    // from_chars alone would accept "-5" and read "12a" as 12, so all characters must be digits.
    // "0" passes this line, "07" doesn't.
    if (text.empty() || !std::all_of(text.begin(), text.end(), Str_IsDigit) || (text[0] == '0' && text.size() > 1)) return false;
    i32 number = 0;
    // A number too large for i32, such as "99999999999", makes from_chars report an error and is
    // refused, not cut down.
    if (std::from_chars(text.data(), text.data() + text.size(), number).ec != std::errc() || number < lowest || number > highest) return false;
    out = number;
    return true;
}

bool ContentPlan_ParsePositiveDecimal(std::string_view text, i32& out) { return ContentPlan_ParseKeyNumber(text, 1, INT32_MAX, out); }

void ContentPlan_ClaimRoomTitle(RoomTitles& titles, std::string_view title, std::string_view owner) {
    const std::string key = Str_Lower(title);
    ContentPlan_Require(!titles.reserved.contains(key), "generic-slot room title takes a retail or named track's name");
    // try_emplace keeps an existing owner. The same track may therefore claim its title again,
    // while another track with that title is refused, even if only upper and lower case differ.
    const auto [claimed, isNew] = titles.owners.try_emplace(key, owner);
    ContentPlan_Require(isNew || claimed->second == owner, "two custom tracks share a room title");
}
