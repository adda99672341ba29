// The desktop's dialog for picking a file. It answers whenever the player is ready, also after nobody waits any more.
#pragma once
#include <memory>
#include <mutex>
#include <string>

class PickedFile {
public:
    bool isDone() const;
    std::string path() const;  // empty when the player chose none
    bool hasFailed() const;    // the desktop has no such dialog
    void answer(const char* path);
    void fail();

private:
    mutable std::mutex m_mutex;
    bool m_isDone = false, m_hasFailed = false;
    std::string m_path;
};

// The patterns are endings without their dot, with ';' between. On the main thread, with the video system started.
std::shared_ptr<const PickedFile> FileDialog_Open(const char* kind, const char* patterns);
