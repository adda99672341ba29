// Reserves a port for one test, so that the test's servers can stop and start on the same port.
#pragma once
#include <netinet/in.h>
#include <stdexcept>
#include <sys/socket.h>
#include <unistd.h>

class HeldPort {
public:
    HeldPort() {
        const int isShared = 1;  // the test's servers may use the port, too
        sockaddr_in address = {};
        address.sin_family = AF_INET;
        socklen_t size = sizeof address;
        if (setsockopt(m_handle, SOL_SOCKET, SO_REUSEADDR, &isShared, sizeof isShared) != 0 ||
            bind(m_handle, reinterpret_cast<sockaddr*>(&address), size) != 0 || getsockname(m_handle, reinterpret_cast<sockaddr*>(&address), &size) != 0)
            throw std::runtime_error("no port for the test");
        m_number = ntohs(address.sin_port);
    }
    ~HeldPort() { close(m_handle); }
    HeldPort(const HeldPort&) = delete;
    HeldPort& operator=(const HeldPort&) = delete;
    int number() const { return m_number; }

private:
    const int m_handle = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    int m_number = 0;
};
