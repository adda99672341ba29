// What each server speaks, for addresses that were written without a scheme. Who was joined by TLS once is joined by nothing else until the player writes
// ws:// himself: else a false certificate would be enough to get the password in the clear. Who spoke none may speak it tomorrow, so that is known only
// while the program runs; it spares each joining the wait for TLS.
#pragma once
#include <optional>
#include <set>
#include <string>

class APClient;

class SpokenSchemes {
public:
    bool prepare(APClient& client);      // before it connects; true: it insists on TLS, which the player has not written
    void learn(const APClient& client);  // it has connected

private:
    std::optional<std::set<std::string>> m_secure;  // as their file has them, once it was read
    bool m_isDamaged = false;                       // that file, and it lies where the next one would
    std::set<std::string> m_plain;

    std::set<std::string>& secure();
    void store();
};
