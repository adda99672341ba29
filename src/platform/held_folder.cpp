/*
 * Works on files relative to an open folder handle, so the operations stay in that folder even if
 * its path is renamed or replaced meanwhile. Opening walks the path from the root, one folder at a
 * time, and refuses symbolic links on the way. The methods that take a name check it before
 * handing it to the system together with the handle. A failed opening gives an object without a
 * handle.
 */
#include "platform/held_folder.h"
#include "platform/posix_files.h"

#include <algorithm>
#include <cerrno>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

static constexpr int FolderItself = O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC;

HeldFolder::~HeldFolder() {
    if (m_handle >= 0) Posix_CloseKeepingError(m_handle);
}

HeldFolder HeldFolder::open(const std::string& name) {
    HeldFolder held;
    const std::string path = Posix_FolderAt(name);
    if (path.empty()) return held;
    held.m_handle = ::open("/", O_RDONLY | FolderItself);
    // Empty parts are skipped: "/data//x" opens "data" and then "x". A step that fails leaves no
    // handle, which ends the walk.
    for (std::size_t start = 1; held && start < path.size();) {
        const std::size_t end = std::min(path.find('/', start), path.size());
        if (end > start) held = held.openFolder(path.substr(start, end - start));
        start = end + 1;
    }
    return held;
}

HeldFolder HeldFolder::openFolder(const std::string& name) const {
    HeldFolder inner;
    if (!Posix_IsName(name)) return inner;
    inner.m_handle = openat(m_handle, name.c_str(), O_RDONLY | FolderItself);
    if (!inner && errno == EACCES) inner.m_handle = openat(m_handle, name.c_str(), O_PATH | FolderItself);  // it may be passed through without being read
    return inner;
}

bool HeldFolder::makeFolder(const std::string& name) const { return Posix_IsName(name) && mkdirat(m_handle, name.c_str(), 0777) == 0; }

std::FILE* HeldFolder::openFile(const std::string& name) const {
    // O_NONBLOCK keeps the opening of a named pipe from waiting for a writer.
    return Posix_IsName(name) ? Posix_RegularStream(openat(m_handle, name.c_str(), O_RDONLY | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC), "rb") : nullptr;
}

std::FILE* HeldFolder::createFile(const std::string& name) const {
    // O_EXCL makes this fail if the name exists already, even as a symbolic link.
    return Posix_IsName(name) ? Posix_Stream(openat(m_handle, name.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0666), "wb") : nullptr;
}

bool HeldFolder::remove(const std::string& name) const { return Posix_IsName(name) && unlinkat(m_handle, name.c_str(), 0) == 0; }

bool HeldFolder::replace(const std::string& from, const std::string& to) const {
    // The rename swaps the target in one step, and syncing the folder then makes it last. False
    // can therefore also mean that the rename was done but the sync failed.
    return Posix_IsName(from) && Posix_IsName(to) && renameat(m_handle, from.c_str(), m_handle, to.c_str()) == 0 && Posix_Sync(m_handle);
}

bool HeldFolder::moveNew(const std::string& from, const std::string& to) const {
    return Posix_IsName(from) && Posix_IsName(to) && Posix_MoveNewAt(m_handle, from, to) && Posix_Sync(m_handle);
}

PlatKind HeldFolder::kind(const std::string& name) const { return Posix_IsName(name) ? Posix_StatAt(m_handle, name.c_str()).kind : PlatKind::Missing; }
bool HeldFolder::commit() const { return Posix_Sync(m_handle); }

PlatLock HeldFolder::lock(const std::string& name, int& handle) const {
    // The caller's handle is written in any case, with -1 for a refused name or a failed opening.
    handle = Posix_IsName(name) ? openat(m_handle, name.c_str(), O_RDWR | O_CREAT | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC, 0666) : -1;
    return Posix_Lock(handle, true);
}
