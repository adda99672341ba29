// Remembers which servers use TLS, for addresses without a scheme. A server that was once joined with TLS is never joined without it until the player types
// ws://; otherwise an attacker with a false certificate could get the password in plain text. A server without TLS may have TLS tomorrow, so the lack is
// remembered only until the program ends. This saves the wait for TLS at each connection.
#pragma once
#include <optional>
#include <set>
#include <string>

class APClient;

class SpokenSchemes {
public:
    bool prepare(APClient& client);      // call before the client connects; true: TLS is required although the player hasn't written wss://
    void learn(const APClient& client);  // call after the client has connected

private:
    std::optional<std::set<std::string>> m_secure;  // addresses from the file; empty until the file was read
    bool m_isDamaged = false;                       // the file is damaged, so it can't be replaced
    std::set<std::string> m_plain;

    std::set<std::string>& secure();
    void store();
};
