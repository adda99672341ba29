// Remembers which servers use TLS. An attacker with a false certificate must not cause a login without TLS, which would reveal the password.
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
    std::optional<std::set<std::string>> m_secure;  // addresses of servers that were reached with TLS; no value until the file was read
    bool m_isDamaged = false;                       // true: the damaged file could not be moved aside, so it must not be replaced
    std::set<std::string> m_plain;

    std::set<std::string>& secure();
    void store();
};
