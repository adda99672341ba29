#include "core/log_file.h"

#include "platform/plat.h"
#include <filesystem>

static constexpr u64 Beginning = 1 << 20, End = 1 << 20, Most = 4 << 20;  // bytes: once a run has written Most, only its Beginning and its End are kept

static bool isLog(const std::string& path) {
    std::string start;
    Plat_ReadPlain(path, 8, start);
    return start.starts_with("[AP ") || start.starts_with("[VEK ");
}

bool LogFile::open(const std::string& path) {
    close();
    // A file with several hard links may be a private file, which must not get into a support bundle. So the link is removed, unless the file is a log.
    std::error_code error;
    if (std::filesystem::hard_link_count(path, error) > 1 && !error && !isLog(path)) Plat_Remove(path);
    m_file = Plat_Open(path, "a+b");
    m_written = m_middle = 0;
    return m_file;
}

void LogFile::close() {
    if (m_file) std::fclose(m_file);
    m_file = nullptr;
}

int LogFile::write(std::string_view text) {
    std::fwrite(text.data(), 1, text.size(), m_file);
    const int result = std::fflush(m_file);
    m_written += text.size();
    if (!m_middle && m_written >= Beginning) m_middle = u64(std::ftell(m_file));
    if (m_written < Most) return result;
    Plat_CutMiddle(m_file, m_middle, End, "[...] what stood here was left out: the log had become too long\n");
    m_written = Beginning + End;
    return result;
}
