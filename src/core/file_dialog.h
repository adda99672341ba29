// The desktop's dialog for picking a file.
#pragma once
#include <memory>
#include <mutex>
#include <string>

class PickedFile {
public:
    bool isDone() const;
    std::string path() const;  // empty until the player has picked a file
    bool hasFailed() const;    // the dialog could not be shown
    void answer(const char* path);
    void fail();

private:
    mutable std::mutex m_mutex;
    bool m_isDone = false, m_hasFailed = false;
    std::string m_path;
};

// patterns: file endings without the dot, with ';' between. Call on the main thread, after the video system has started.
std::shared_ptr<const PickedFile> FileDialog_Open(const char* kind, const char* patterns);
