// Counts how often the files directly in a folder are opened, by any program.
#pragma once
#include <cstddef>
#include <string>
#include <sys/inotify.h>
#include <unistd.h>

class OpenedFiles {
public:
    explicit OpenedFiles(const std::string& folder) : m_events(inotify_init1(IN_NONBLOCK)) {
        // The kernel merges equal events that follow each other. An IN_CLOSE event keeps two openings apart if the file was closed between them.
        inotify_add_watch(m_events, folder.c_str(), IN_OPEN | IN_CLOSE);
    }
    ~OpenedFiles() { close(m_events); }
    OpenedFiles(const OpenedFiles&) = delete;
    OpenedFiles& operator=(const OpenedFiles&) = delete;

    int count() const {  // returns how often files were opened since the last call
        int opened = 0;
        alignas(inotify_event) char bytes[65536];
        for (ssize_t size; (size = read(m_events, bytes, sizeof bytes)) > 0;)
            for (ssize_t at = 0; at < size;) {
                const auto& event = *reinterpret_cast<const inotify_event*>(bytes + at);
                opened += (event.mask & IN_OPEN) && !(event.mask & IN_ISDIR);
                at += ssize_t(sizeof event + event.len);
            }
        return opened;
    }

private:
    const int m_events;
};
