/*
 * Decodes UTF-8 with utf8proc, either to check a title or to write text in ASCII. Three of the
 * ASCII functions share `toAscii` and differ in which characters become "?" and in what happens
 * when the result is blank. `Utf8_FoldToAscii` instead decomposes the whole text at once and drops
 * what isn't ASCII.
 */
#include "core/utf8.h"

#include "core/types.h"

#include <algorithm>
#include <cstdlib>
#include <iterator>
#include <memory>
#include <span>
#include <utf8proc.h>

// A character takes at most 4 bytes in UTF-8, and 160 * 4 = 640. So the limit on bytes refuses
// long texts before they are decoded, but never a text of 160 characters.
static constexpr std::size_t MostTitleBytes = 640, MostTitleCharacters = 160;

static const utf8proc_uint8_t* bytesOf(std::string_view text) { return reinterpret_cast<const utf8proc_uint8_t*>(text.data()); }

static bool convert(std::string_view text, int options, std::string& out) {
    utf8proc_uint8_t* converted = nullptr;
    const utf8proc_ssize_t size = utf8proc_map(bytesOf(text), static_cast<utf8proc_ssize_t>(text.size()), &converted, static_cast<utf8proc_option_t>(options));
    // utf8proc allocates the result with `malloc`, so `free` must release it. On failure the
    // pointer is null, which `free` accepts.
    const std::unique_ptr<utf8proc_uint8_t, decltype(&std::free)> owner(converted, std::free);
    if (size < 0) return false;
    out.assign(reinterpret_cast<const char*>(converted), static_cast<std::size_t>(size));
    return true;
}

static bool isTitleCharacter(utf8proc_int32_t character) {
    switch (utf8proc_category(character)) {
    case UTF8PROC_CATEGORY_CN:
    case UTF8PROC_CATEGORY_CC:
    case UTF8PROC_CATEGORY_CF:
    case UTF8PROC_CATEGORY_CS:
    case UTF8PROC_CATEGORY_CO: return false;
    default: return true;
    }
}

static bool isEdgeSpace(utf8proc_int32_t character) {
    // The bidi classes also catch U+2028 and U+2029, the line and paragraph separators, whose
    // category isn't ZS.
    const utf8proc_property_t& property = *utf8proc_get_property(character);
    return property.category == UTF8PROC_CATEGORY_ZS || property.bidi_class == UTF8PROC_BIDI_CLASS_B || property.bidi_class == UTF8PROC_BIDI_CLASS_S ||
           property.bidi_class == UTF8PROC_BIDI_CLASS_WS;
}

bool Utf8_IsNormalizedTitle(std::string_view text) {
    if (text.empty() || text.size() > MostTitleBytes) return false;
    utf8proc_int32_t character = 0;
    std::size_t count = 0;
    for (std::string_view rest = text; !rest.empty(); ++count) {
        const utf8proc_ssize_t size = utf8proc_iterate(bytesOf(rest), static_cast<utf8proc_ssize_t>(rest.size()), &character);
        if (size < 1 || !isTitleCharacter(character) || (count == 0 && isEdgeSpace(character))) return false;
        rest.remove_prefix(static_cast<std::size_t>(size));
    }
    std::string composed;
    // `character` still holds the last one decoded, so this checks the end of the title. The
    // comparison refuses text that isn't composed: "e" followed by U+0301 composes to "é" and so
    // differs.
    return count <= MostTitleCharacters && !isEdgeSpace(character) && convert(text, UTF8PROC_STABLE | UTF8PROC_COMPOSE, composed) && composed == text;
}

// ASCII forms of letters and signs that Unicode doesn't split into an ASCII character and an accent. Empty if there is none.
static std::string_view plainForm(utf8proc_int32_t character) {
    static constexpr struct {
        char32_t character;
        std::string_view plain;
    } Forms[] = {{U'ß', "ss"}, {U'æ', "ae"}, {U'Æ', "AE"}, {U'œ', "oe"}, {U'Œ', "OE"}, {U'ø', "o"},  {U'Ø', "O"},  {U'ł', "l"},
                 {U'Ł', "L"},  {U'đ', "d"},  {U'Đ', "D"},  {U'ð', "d"},  {U'Ð', "D"},  {U'þ', "th"}, {U'Þ', "TH"}, {U'ı', "i"},
                 {U'‘', "'"},  {U'’', "'"},  {U'“', "\""}, {U'”', "\""}, {U'–', "-"},  {U'—', "-"}};
    const auto* const form = std::ranges::find(Forms, char32_t(character), [](const auto& row) { return row.character; });
    return form == std::end(Forms) ? std::string_view() : form->plain;
}

static bool isSeenAlone(utf8proc_int32_t character) {  // false for combining marks and invisible format characters
    const utf8proc_category_t category = utf8proc_category(character);
    return category != UTF8PROC_CATEGORY_MN && category != UTF8PROC_CATEGORY_MC && category != UTF8PROC_CATEGORY_ME && category != UTF8PROC_CATEGORY_CF;
}

static std::string plainLetter(utf8proc_int32_t character) {  // the nearest text in ASCII, such as "ss" for "ß"; empty if there is none
    constexpr int MostParts = 18;
    utf8proc_int32_t parts[MostParts];
    const auto options = static_cast<utf8proc_option_t>(UTF8PROC_DECOMPOSE | UTF8PROC_COMPAT);
    const auto count = utf8proc_decompose_char(character, parts, MostParts, options, nullptr);
    std::string plain;
    // A negative `count` is an error, and one above `MostParts` means that the array was too
    // small, so both are clamped. "Ö" gives "O" and U+0308; the accent has no plain form, which
    // leaves "O".
    for (const utf8proc_int32_t part : std::span(parts, std::size_t(std::clamp<utf8proc_ssize_t>(count, 0, MostParts))))
        plain += part < 0x80 ? std::string(1, char(part)) : std::string(plainForm(part));
    return plain;
}

static bool isAny(utf8proc_int32_t) { return true; }
static bool isNone(utf8proc_int32_t) { return false; }
static bool isLetter(utf8proc_int32_t character) {  // true for digits, too
    const utf8proc_category_t category = utf8proc_category(character);
    // Relies on utf8proc's order of categories, in which the letters LU, LL, LT, LM and LO follow
    // each other.
    return (category >= UTF8PROC_CATEGORY_LU && category <= UTF8PROC_CATEGORY_LO) || category == UTF8PROC_CATEGORY_ND;
}

// A visible character without an ASCII form becomes "?" if `isMarked` accepts it, or is left out.
static std::string toAscii(std::string_view text, bool (*isMarked)(utf8proc_int32_t character)) {
    std::string plain;
    while (!text.empty()) {
        utf8proc_int32_t character = 0;
        const utf8proc_ssize_t size = utf8proc_iterate(bytesOf(text), static_cast<utf8proc_ssize_t>(text.size()), &character);
        const std::string letter = size < 1 ? "?" : character < 0x80 ? std::string(1, char(character)) : plainLetter(character);
        // After an invalid byte `size` is below 1; skipping one byte lets decoding resume at the
        // next.
        text.remove_prefix(std::size_t(std::max<utf8proc_ssize_t>(size, 1)));
        // Without an ASCII form, marks and format characters vanish and never become "?". With
        // `isNone`, "A ★ B" loses the star and one of the blanks around it, giving "A B"; "A ★"
        // loses its last blank and gives "A".
        if (!letter.empty() || !isSeenAlone(character))
            plain += letter;
        else if (isMarked(character))
            plain += '?';
        else if (text.starts_with(' ') && (plain.empty() || plain.ends_with(' ')))
            text.remove_prefix(1);  // a dropped sign must not leave two blanks, or one at the start
        else if (text.empty() && plain.ends_with(' '))
            plain.pop_back();
    }
    return plain;
}

static std::string unlessEmpty(const std::string& plain, std::string_view text) {
    return plain.find_first_not_of(' ') == plain.npos ? Utf8_ToAscii(text) : plain;
}

std::string Utf8_ToAscii(std::string_view text) { return toAscii(text, isAny); }
std::string Utf8_LettersToAscii(std::string_view text) { return unlessEmpty(toAscii(text, isLetter), text); }
std::string Utf8_TitleToAscii(std::string_view title) { return unlessEmpty(toAscii(title, isNone), title); }

std::string Utf8_FoldToAscii(std::string_view text) {
    std::string folded;
    if (!convert(text, UTF8PROC_STABLE | UTF8PROC_DECOMPOSE | UTF8PROC_COMPAT, folded)) return {};
    // Each byte of a character beyond ASCII is 0x80 or higher, so such a character disappears
    // whole.
    std::erase_if(folded, [](char c) { return static_cast<unsigned char>(c) >= 0x80; });
    return folded;
}
