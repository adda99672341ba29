// A log that can't fill the disk: when a run has written too much, its middle goes. How the run began stays, and what came last.
#pragma once
#include "core/types.h"
#include <cstdio>
#include <string>
#include <string_view>

class LogFile {
public:
    bool open(const std::string& path);  // to write behind what is there
    void close();
    bool isOpen() const { return m_file; }
    int write(std::string_view text);  // not 0 when the disk did not take it

private:
    std::FILE* m_file = nullptr;
    u64 m_written = 0;  // since it was opened, or since it was cut
    u64 m_middle = 0;   // where the part begins that may go; 0 as long as there is none
};
