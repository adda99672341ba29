// Remembers which servers use TLS, for addresses that the player types without ws:// or wss://. Once a server was reached with TLS, only an address with ws://
// joins it without TLS; otherwise an attacker with a false certificate could get the password in plain text. A server without TLS may begin to use TLS later,
// so such servers are remembered only until the program ends. Until then, later connections to them begin without TLS.
#pragma once
#include <optional>
#include <set>
#include <string>

class APClient;

class SpokenSchemes {
public:
    bool prepare(APClient& client);      // call before the client connects; true: TLS is required although the player hasn't written wss://
    void learn(const APClient& client);  // call after the client has connected; remembers whether the server uses TLS

private:
    std::optional<std::set<std::string>> m_secure;  // addresses of servers that were reached with TLS; no value until the file was read
    bool m_isDamaged = false;                       // the damaged file could not be moved aside, so it must not be replaced
    std::set<std::string> m_plain;

    std::set<std::string>& secure();
    void store();
};
