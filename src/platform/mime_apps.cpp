/*
 * Looks up and changes the programs for one kind of file or link in the user's mimeapps.list. Both
 * functions read the file into lines and let `placeOf` find the entry; the setter then changes
 * just this entry and writes the whole file back, so other sections and comments survive.
 */
#include "platform/mime_apps.h"
#include "platform/plat.h"
#include "platform/user_folders.h"

#include <cerrno>
#include <filesystem>
#include <fstream>
#include <sstream>

static constexpr const char* Section = "[Default Applications]";

static std::string listPath() {  // real path, since some players keep the list behind a link
    const std::string path = User_ConfigFolder() + "/mimeapps.list";
    std::error_code error;
    const std::filesystem::path real = std::filesystem::canonical(path, error);
    return error ? path : real.string();
}

static std::optional<std::vector<std::string>> readLines() {
    std::ifstream file(listPath());
    // A missing file counts as an empty list and can be created later. Other errors give no
    // result, so that the setter doesn't replace a file that it couldn't read.
    if (!file && errno != ENOENT) return std::nullopt;
    std::vector<std::string> lines;
    for (std::string line; std::getline(file, line);) lines.push_back(line);
    if (file.bad()) return std::nullopt;
    return lines;
}

// 0 can mean "none" because the section's heading comes before its entries, so an entry has at
// least index 1.
struct Place {
    std::size_t sectionEnd = 0;  // index after the section's last line with text; 0: no such section
    std::size_t entry = 0;       // index of the line for `kind`; 0: none
};

static Place placeOf(const std::string& kind, const std::vector<std::string>& lines) {
    Place place;
    bool inside = false;
    for (std::size_t i = 0; i < lines.size(); ++i) {
        if (lines[i].starts_with('[')) inside = lines[i] == Section;
        // Blank lines don't move `sectionEnd`: with the heading at 0, an entry at 1, a blank line
        // at 2 and the next heading at 3, it stays 2, and a new entry goes before the blank line.
        if (!inside || lines[i].empty()) continue;
        place.sectionEnd = i + 1;
        if (lines[i].starts_with(kind + "=")) place.entry = i;
    }
    return place;
}

std::optional<std::vector<std::string>> MimeApps_Handlers(const std::string& kind) {
    const auto lines = readLines();
    if (!lines) return std::nullopt;
    std::vector<std::string> programs;
    const Place place = placeOf(kind, *lines);
    if (!place.entry) return programs;
    std::istringstream list((*lines)[place.entry].substr(kind.size() + 1));
    for (std::string program; std::getline(list, program, ';');)
        if (!program.empty()) programs.push_back(program);
    return programs;
}

bool MimeApps_SetHandlers(const std::string& kind, const std::vector<std::string>& programs) {
    auto lines = readLines();
    if (!lines) return false;
    std::string entry = kind + "=";
    for (const std::string& program : programs) entry += program + ";";

    Place place = placeOf(kind, *lines);
    if (place.entry)
        lines->erase(lines->begin() + place.entry);
    else if (!place.sectionEnd && !programs.empty()) {
        lines->push_back(Section);
        place.entry = lines->size();
    } else
        place.entry = place.sectionEnd;
    // The new line takes the index of the removed one, or else goes to the section's end or behind
    // the heading just added. The index may equal the number of lines, which appends.
    if (!programs.empty()) lines->insert(lines->begin() + place.entry, entry);

    std::string text;
    for (const std::string& line : *lines) text += line + "\n";
    std::error_code ignored;
    std::filesystem::create_directories(User_ConfigFolder(), ignored);
    return Plat_WriteWhole(listPath(), text.data(), text.size());
}
