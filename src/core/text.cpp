/*
 * Compares, trims, splits, encodes and wraps texts, one byte at a time and without the locale.
 * Letters outside of ASCII are therefore neither changed nor recognised as letters. Line wrapping
 * asks the caller's `width` function how wide a piece of text is, first fills the lines greedily,
 * then searches for the narrowest width that needs no more lines. Trimmed and wrapped results are
 * views into the caller's text, so that text must outlive them.
 */
#include "core/text.h"

#include <algorithm>

static constexpr std::string_view WhiteSpace = " \t\n\v\f\r";

static char lower(char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + ('a' - 'A')) : c; }
static bool isLetterOrDigit(char c) { return (lower(c) >= 'a' && lower(c) <= 'z') || (c >= '0' && c <= '9'); }

bool Str_IsEmptyOrUnknown(std::string_view text) { return text.empty() || text == "UNKNOWN"; }

static std::string_view trimmed(std::string_view text, std::string_view spaces) {
    const std::size_t first = text.find_first_not_of(spaces);
    // A text of nothing but `spaces` has no first character to keep; without this case `substr`
    // would get `npos` as its start and throw.
    return first == text.npos ? std::string_view() : text.substr(first, text.find_last_not_of(spaces) - first + 1);
}

std::string_view Str_Trim(std::string_view text) { return trimmed(text, WhiteSpace); }

std::vector<std::string> Str_Lines(std::string_view text) {
    constexpr std::string_view ByteOrderMark = "\xEF\xBB\xBF";  // some editors write it in front of a text
    if (text.starts_with(ByteOrderMark)) text.remove_prefix(ByteOrderMark.size());
    std::vector<std::string> lines;
    // The `min` keeps `remove_prefix` inside the text when the last line has no line feed. From
    // "a\r\nb", the first round finds `end` = 2, drops the return and adds "a"; the second takes
    // "b" with `end` = 1.
    for (std::size_t end; !text.empty(); text.remove_prefix(std::min(end + 1, text.size()))) {
        end = std::min(text.find('\n'), text.size());
        const bool hasReturn = end && text[end - 1] == '\r';
        lines.emplace_back(text.substr(0, end - hasReturn));
    }
    return lines;
}

static bool same(char a, char b) { return lower(a) == lower(b); }

std::string Str_Lower(std::string_view text) {
    std::string out(text);
    std::transform(out.begin(), out.end(), out.begin(), lower);
    return out;
}

bool Str_EqualsNoCase(std::string_view a, std::string_view b) { return std::equal(a.begin(), a.end(), b.begin(), b.end(), same); }

bool Str_ContainsNoCase(std::string_view text, std::string_view part) {
    return !text.empty() && (part.empty() || std::search(text.begin(), text.end(), part.begin(), part.end(), same) != text.end());
}

std::string Str_SanitisePrintable24(std::string_view text) {
    std::string kept;
    for (const char c : text)
        if (c >= ' ' && c <= '~' && kept.size() < 24) kept += c;
    // Trimmed after the cut at 24, so spaces at the start count towards the limit and the result
    // can be shorter.
    return std::string(trimmed(kept, " "));
}

bool Text_IsPrintable(std::string_view text) {
    return std::none_of(text.begin(), text.end(), [](char c) { return static_cast<u8>(c) < 0x20 || c == 0x7F; });
}

bool Str_IsIdentifierToken(std::string_view text) {
    const auto allowed = [](char c) { return isLetterOrDigit(c) || std::string_view("_.:/+-").find(c) != std::string_view::npos; };
    return !text.empty() && text.size() <= 64 && std::all_of(text.begin(), text.end(), allowed);
}

std::string Url_PercentEncode(std::string_view text) {
    std::string url;
    // Each byte is encoded by itself, so "é" in UTF-8, the bytes C3 A9, becomes "%C3%A9".
    for (const char c : text) {
        if (isLetterOrDigit(c) || std::string_view("-._~").find(c) != std::string_view::npos)
            url += c;
        else
            (url += '%').append({"0123456789ABCDEF"[static_cast<u8>(c) >> 4], "0123456789ABCDEF"[c & 15]});
    }
    return url;
}

// `relative` may come from the disc, with backslashes between folders. In `base` a backslash is an ordinary character.
std::string Path_JoinNormalized(std::string_view base, std::string_view relative) {
    relative.remove_prefix(std::min(relative.find_first_not_of("/\\"), relative.size()));
    std::string path(base);
    if (!base.empty() && !relative.empty() && base.back() != '/') path += '/';
    path += relative;
    // Starts behind `base`, whose backslashes must stay: base "a\b" and relative "\c\d" give
    // "a\b/c/d".
    std::replace(path.begin() + std::ptrdiff_t(base.size()), path.end(), '\\', '/');
    return path;
}

namespace {

struct Wrapper {
    std::string_view text;
    const TextWidth& width;
    int maxLines;
    bool breakWords;

    // Returns where the line that begins at `start` ends. `start` must be at a character other
    // than a space: then a space found by `rfind` lies behind it, and the result is greater than
    // `start`, which keeps the loop in `wrap` going. A word wider than the line is broken even
    // without `breakWords`.
    std::size_t lineEnd(std::size_t start, int maxWidth) const {
        std::size_t end = start;
        while (end < text.size() && width(text.substr(start, end + 1 - start)) <= maxWidth) ++end;
        if (end == text.size()) return end;
        if (!breakWords && text[end] != ' ') {
            const std::size_t space = text.substr(start, end - start).rfind(' ');
            if (space != text.npos) return start + space;
        }
        return std::max(end, start + 1);
    }

    WrappedText wrap(int maxWidth) const {
        WrappedText wrapped = {};
        for (std::size_t at = 0; (at = text.find_first_not_of(' ', at)) != text.npos;) {
            // Tested only once more text is found, so spaces at the end don't count as overflow.
            if (wrapped.lineCount == maxLines) {
                wrapped.overflow = true;
                break;
            }
            const std::size_t end = lineEnd(at, maxWidth);
            const std::string_view line = text.substr(at, end - at);
            wrapped.lines[wrapped.lineCount++] = line.substr(0, line.find_last_not_of(' ') + 1);
            at = end;
        }
        wrapped.lineCount = std::max(wrapped.lineCount, 1);
        return wrapped;
    }

    int widestWord() const {
        int widest = 0;
        for (std::size_t at = 0; (at = text.find_first_not_of(' ', at)) != text.npos;) {
            const std::size_t end = std::min(text.find(' ', at), text.size());
            widest = std::max(widest, width(text.substr(at, end - at)));
            at = end;
        }
        return widest;
    }

    // smallest width that keeps words whole and needs at most `lineCount` lines; `maxWidth` if a word is too long
    int narrowestWidth(int lineCount, int maxWidth) const {
        // Binary search. With one unit per character, "aaa bb cc" fills width 6 as "aaa bb" and
        // "cc". The search then runs from 3 to 6: width 4 needs three lines, width 5 needs two, so
        // 5 is returned and gives "aaa" and "bb cc".
        int low = widestWord(), high = maxWidth;
        while (low < high) {
            const int middle = low + (high - low) / 2;
            const WrappedText tried = wrap(middle);
            if (tried.overflow || tried.lineCount > lineCount)
                low = middle + 1;
            else
                high = middle;
        }
        return high;
    }
};

}  // namespace

WrappedText Text_WrapLines(std::string_view text, int maxWidth, const TextWidth& width, int maxLines, bool breakWords) {
    const Wrapper wrapper{text, width, std::clamp(maxLines, 1, WrappedText::MostLines), breakWords};
    WrappedText wrapped = wrapper.wrap(maxWidth);
    if (!breakWords && wrapped.lineCount > 1 && !wrapped.overflow) wrapped = wrapper.wrap(wrapper.narrowestWidth(wrapped.lineCount, maxWidth));
    // `lineEnd` takes at least one byte even when it doesn't fit, so a line can still be too wide
    // here.
    for (int i = 0; i < wrapped.lineCount; ++i) wrapped.overflow |= width(wrapped.lines[i]) > maxWidth;
    return wrapped;
}

static int valueOfHexDigit(char c) {  // -1 for other characters
    static constexpr std::string_view Digits = "0123456789abcdef";
    const std::size_t value = Digits.find(c >= 'A' && c <= 'F' ? static_cast<char>(c - 'A' + 'a') : c);
    return value == Digits.npos ? -1 : static_cast<int>(value);
}

bool Uuid_IsCanonical(std::string_view text) { return Uuid_Parse(text).has_value(); }

std::optional<std::array<u8, 16>> Uuid_Parse(std::string_view text) {
    constexpr std::size_t UuidLength = 36;
    if (text.size() != UuidLength) return std::nullopt;
    std::array<u8, 16> uuid = {};
    std::size_t digits = 0;
    for (std::size_t i = 0; i < UuidLength; ++i) {
        const bool isDash = i == 8 || i == 13 || i == 18 || i == 23;
        const int value = valueOfHexDigit(text[i]);
        if (isDash ? text[i] != '-' : value < 0) return std::nullopt;
        // The first digit of a pair lands in the low half and the second pushes it up: "3f" gives
        // 0x03, then 0x3F.
        if (!isDash) uuid[digits / 2] = static_cast<u8>(uuid[digits / 2] << 4 | value);
        digits += !isDash;
    }
    return uuid;
}
