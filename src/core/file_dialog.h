// The desktop's dialog for picking a file. The player may answer at any time, even when nobody needs the file any more.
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

// kind: what the dialog calls the files; patterns: their endings without the dot, with ';' between. Call on the main thread, with the video system started.
std::shared_ptr<const PickedFile> FileDialog_Open(const char* kind, const char* patterns);
