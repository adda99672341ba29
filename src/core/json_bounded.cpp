#include "core/json_bounded.h"

#include <algorithm>
#include <charconv>
#include <nlohmann/json.hpp>
#include <utility>

// Many small values like "{}" take far more memory than their text, so the memory is estimated first. All numbers are bytes; `MostMemory` is the limit.
static constexpr std::size_t MostMemory = 96 << 20, OfList = 64, OfMember = 112, OfValue = 32, OfText = 48;
static constexpr int MostBlanks = 1 << 16;  // limit for blanks in a row, which the JSON library copies into its error messages

static bool isTooMuch(std::string_view text, int deepest) {
    int depth = 0, blanks = 0;
    std::size_t memory = 0;
    bool inString = false;
    for (std::size_t i = 0; i < text.size(); ++i) {
        const char c = text[i];
        blanks = !inString && u8(c) <= ' ' ? blanks + 1 : 0;
        if (blanks > MostBlanks) return true;
        if (c == '"') {
            inString = !inString;
            memory += inString ? OfText : 0;
        } else if (inString)
            i += c == '\\';
        else if (c == '[' || c == '{') {
            memory += OfList;
            if (++depth > deepest) return true;
        } else {
            depth -= c == ']' || c == '}';
            memory += c == ':' ? OfMember : c == ',' ? OfValue : 0;
        }
    }
    return memory > MostMemory;
}

std::optional<nlohmann::json> Json_ParseBounded(std::string_view text, std::size_t maxBytes, int maxDepth) {
    if (text.size() > maxBytes || isTooMuch(text, maxDepth)) return std::nullopt;
    nlohmann::json value = nlohmann::json::parse(text, nullptr, false);
    if (value.is_discarded()) return std::nullopt;
    return std::optional(std::move(value));
}

// Number in an escape like \u00e9; below 0: no escape of this kind begins at `at`.
static int utf16At(std::string_view text, std::size_t at) {
    constexpr std::size_t Digits = 4;
    if (!text.substr(std::min(at, text.size())).starts_with("\\u") || text.size() < at + 2 + Digits) return -1;
    int unit = -1;
    const char* const end = text.data() + at + 2 + Digits;
    return std::from_chars(end - Digits, end, unit, 16).ptr == end ? unit : -1;
}

// Appends the escape at `at` to `valid`, and returns the length of this escape in `text`. A lone surrogate becomes U+FFFD.
static std::size_t takeEscape(std::string_view text, std::size_t at, std::string& valid) {
    constexpr std::size_t Unit = 6;
    const int first = utf16At(text, at), second = utf16At(text, at + Unit);
    const bool isFirstHalf = first >= 0xD800 && first < 0xDC00, isSecondHalf = first >= 0xDC00 && first < 0xE000;
    const bool isPair = isFirstHalf && second >= 0xDC00 && second < 0xE000;
    const std::size_t length = first < 0 ? 2 : isPair ? 2 * Unit : Unit;
    valid += isSecondHalf || (isFirstHalf && !isPair) ? "\\ufffd" : text.substr(at, length);
    return length;
}

std::string Json_FromPython(std::string_view text) {
    constexpr std::string_view OfNumbers = "0123456789+-.eE";
    // in characters; for a number too large for a double, the JSON library would refuse the whole text
    constexpr std::size_t LongestNumber = 300;
    std::string valid;
    bool inString = false;
    for (std::size_t i = 0; i < text.size();) {
        const char c = text[i];
        if (inString && c == '\\') {
            i += takeEscape(text, i, valid);
        } else if (!inString && (c == 'N' || c == 'I')) {  // outside of texts, these letters begin NaN and Infinity
            if (valid.ends_with('-')) valid.pop_back();
            valid += "\"\"";
            i += std::string_view(c == 'N' ? "NaN" : "Infinity").size();
        } else if (!inString && OfNumbers.substr(0, 10).find(c) != OfNumbers.npos) {
            const std::string_view number = text.substr(i, text.find_first_not_of(OfNumbers, i) - i);
            if (number.size() > LongestNumber && valid.ends_with('-')) valid.pop_back();
            valid += number.size() > LongestNumber ? "\"\"" : number;
            i += number.size();
        } else {
            inString = inString != (c == '"');
            valid += c;
            ++i;
        }
    }
    return valid;
}

const nlohmann::json& Json_Member(const nlohmann::json& object, std::string_view name) {
    static const nlohmann::json none;
    const auto found = object.is_object() ? object.find(name) : object.end();
    return object.is_object() && found != object.end() ? *found : none;
}

std::string Json_Text(const nlohmann::json& object, std::string_view name) {
    const nlohmann::json& member = Json_Member(object, name);
    return member.is_string() ? member.get<std::string>() : std::string();
}

i32 Json_Int(const nlohmann::json& object, std::string_view name, i32 other) {
    const nlohmann::json& member = Json_Member(object, name);
    const bool fits = member.is_number_unsigned() ? std::in_range<i32>(member.get<u64>()) : member.is_number_integer() && std::in_range<i32>(member.get<i64>());
    return fits ? member.get<i32>() : other;
}
