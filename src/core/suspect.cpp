#include "core/suspect.h"

#include "core/files.h"
#include "platform/plat.h"

#include <algorithm>
#include <cstring>

// `s_lines`: for each kind of suspect a line for accused.txt, ready to be written after a crash: kind, name and id with tabs between them. Empty: no suspect.
static constexpr const char* File = "accused.txt";
static constexpr std::size_t Longest = 1024;
static char s_lines[2][Longest];

void Suspect_Set(const Suspect& suspect) {
    std::string line = std::string(suspect.kind == SuspectKind::Track ? "track" : "racer") + '\t' + suspect.name + '\t' + suspect.id;
    std::ranges::replace(line, '\n', ' ');
    if (line.size() + 2 > Longest) return Suspect_Clear(suspect.kind);
    std::memcpy(s_lines[int(suspect.kind)], (line + '\n').c_str(), line.size() + 2);
}

void Suspect_Clear(SuspectKind kind) { s_lines[int(kind)][0] = 0; }

void Suspect_Accuse() {
    const char* const line = s_lines[s_lines[0][0] ? 0 : 1];
    if (*line) Plat_AppendAfterFault(File, line, std::strlen(line));
}

std::optional<Suspect> Suspect_TakeAccused() {
    const auto data = File_ReadWhole(File, 2 * Longest);
    if (!data) return {};
    File_Delete(File);
    const std::string text(data->begin(), data->end()), line = text.substr(0, text.find('\n'));
    const std::size_t name = line.find('\t'), id = line.rfind('\t');
    if (name == std::string::npos || id == name) return {};
    return Suspect{line.starts_with("track") ? SuspectKind::Track : SuspectKind::Racer, line.substr(name + 1, id - name - 1), line.substr(id + 1)};
}
