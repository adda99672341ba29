// A log file that can't fill the disk.
#pragma once
#include "core/types.h"
#include <cstdio>
#include <string>
#include <string_view>

class LogFile {
public:
    bool open(const std::string& path);  // continues an existing file; false if the file can't be opened
    void close();
    bool isOpen() const { return m_file; }
    int write(std::string_view text);  // not 0 after a failure

private:
    std::FILE* m_file = nullptr;
    u64 m_written = 0;  // about how many bytes of this run the file still holds
    u64 m_middle = 0;   // place in the file from which text may be removed; 0: not known yet
};
