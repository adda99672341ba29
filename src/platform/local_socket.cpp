/*
 * Connects to another program of the same user through a Unix stream socket. `open` tries the name
 * in several folders and keeps the first connection that passes the owner check; the other methods
 * work on this non-blocking handle. So `waiting` and `read` return at once, and `write` alone may
 * pause for the other side.
 */
#include "platform/local_socket.h"
#include "platform/plat.h"

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <cstring>
#include <poll.h>
#include <sys/ioctl.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

static constexpr int WriteWaitMs = 1000;  // longest pause in `write` while the other program accepts no data

// Checks that the other program belongs to this user, since anybody can create a socket in a shared folder.
static bool isOurs(int handle) {
    ucred peer = {};
    socklen_t size = sizeof peer;
    return getsockopt(handle, SOL_SOCKET, SO_PEERCRED, &peer, &size) == 0 && peer.uid == geteuid();
}

static int connectTo(const std::string& path) {
    sockaddr_un address = {};
    address.sun_family = AF_UNIX;
    // The path must leave room for the zero byte at its end, which comes from the cleared
    // `address`: of the 108 bytes on Linux, 107 can be used.
    if (path.size() >= sizeof address.sun_path || Plat_IsIsolated()) return -1;
    std::memcpy(address.sun_path, path.c_str(), path.size());
    // Non-blocking, so that connect doesn't wait for a program that accepts no connections.
    const int handle = socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0);
    if (handle < 0) return -1;
    if (connect(handle, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0 && isOurs(handle)) return handle;
    close(handle);
    return -1;
}

bool LocalSocket::open(const std::string& name) {
    close();
    for (const char* variable : {"XDG_RUNTIME_DIR", "TMPDIR", "TMP", "TEMP", ""}) {
        const char* folder = *variable ? std::getenv(variable) : "/tmp";
        if (folder && *folder) m_handle = connectTo(std::string(folder) + "/" + name);
        if (m_handle >= 0) return true;
    }
    return false;
}

void LocalSocket::close() {
    if (m_handle >= 0) ::close(m_handle);
    m_handle = -1;
}

i64 LocalSocket::waiting() const {
    int bytes = 0;
    if (ioctl(m_handle, FIONREAD, &bytes) != 0) return -1;
    if (bytes > 0) return bytes;
    char next;
    // FIONREAD gives 0 for a quiet and for a closed connection, so one byte is peeked at: a closed
    // one gives 0 and becomes -1, a quiet one fails with EAGAIN and becomes 0.
    const ssize_t peeked = recv(m_handle, &next, 1, MSG_PEEK);
    return peeked > 0 || (peeked < 0 && errno == EAGAIN) ? std::max<i64>(peeked, 0) : -1;
}

std::size_t LocalSocket::read(void* to, std::size_t size) {
    const ssize_t count = recv(m_handle, to, size, 0);
    return count > 0 ? count : 0;
}

bool LocalSocket::write(const void* from, std::size_t size) {
    for (const char* at = static_cast<const char*>(from); size;) {
        const ssize_t count = send(m_handle, at, size, MSG_NOSIGNAL);
        pollfd writable = {m_handle, POLLOUT, 0};
        // A full buffer is the one error that is waited out. The wait starts anew each time, so a
        // slow reader can stretch the call beyond `WriteWaitMs`. On false, a part may already have
        // been sent.
        if (count < 0 && (errno != EAGAIN || poll(&writable, 1, WriteWaitMs) != 1)) return false;
        if (count < 0) continue;
        at += count;
        size -= count;
    }
    return true;
}
