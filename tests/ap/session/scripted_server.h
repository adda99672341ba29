// A multiworld server for tests, which behaves as a test requests.
#pragma once
#include "core/types.h"
#include "tests/ap/session/ws_peer.h"
#include <functional>
#include <map>
#include <mutex>
#include <nlohmann/json.hpp>
#include <set>
#include <vector>

struct ScriptedItem {
    i64 item, location;
    int player;
    u32 flags = 0;
};
struct ScriptedSlot {
    int number;
    std::string name, game = "Velocity Edge Karts";
    nlohmann::json data = nlohmann::json::object();
    std::set<i64> checked{}, missing{};
    std::vector<ScriptedItem> items{};  // items for this slot, oldest first
};
struct ScriptedRoom {
    std::mutex lock;  // hold this lock to use the room's fields while a server runs
    std::string seed = "seed-1", password;
    std::vector<int> version{0, 6, 7};
    std::vector<ScriptedSlot> slots;
    std::map<i64, ScriptedItem> placed;  // item at each location; `player` is the receiver
    std::map<std::string, nlohmann::json> packages;
    std::map<std::string, nlohmann::json> storage;

    std::map<i64, int> checkCount;         // how often the check of each location was received, except while `isDeaf` was set
    std::vector<nlohmann::json> received;  // commands in order of arrival, if `keepCommands` is set
    bool keepCommands = true;
    bool isDeaf = false;  // true: the room ignores received checks
    bool isMute = false;  // true: the server doesn't send new items immediately; clients get them when they join or send Sync

    struct Save {
        std::vector<ScriptedSlot> slots;
        std::map<std::string, nlohmann::json> storage;
    };
    Save save();
    void setBack(const Save& save);  // returns the room to an older save, but sends nothing to clients that are still joined

    ScriptedSlot& slot(int number);
    std::vector<nlohmann::json> commands(const std::string& cmd);  // received commands with this name; don't call it while you hold `lock`
};

class ScriptedServer {
public:
    using json = nlohmann::json;

    explicit ScriptedServer(ScriptedRoom& room, int port = 0, const PeerCertificate* certificate = nullptr);

    int port() const { return m_peer.port(); }
    std::string address(const char* scheme = "ws://", const char* host = "127.0.0.1") const;
    int connections();                   // number of open connections, also of clients that haven't joined a slot
    void refuseWith(std::string error);  // refuses even valid Connects with this error; empty: accepts them again
    void dropAll();                      // breaks every connection, and moves `FastClock` on by a minute, so that clients with this clock reconnect immediately
    void dropAfter(int commands);        // breaks a connection after this number of commands; 0: never
    void sendAll(const std::string& text);  // sends the text unchanged, even if it isn't valid JSON
    void giveItem(int slot, ScriptedItem item);
    std::function<void(int line, const json& command)> beforeCommand;  // runs on the server's thread, which holds the room's lock
    std::function<void()> afterMessage;                                // runs on the server's thread after each message from a client
    WsPeer& peer() { return m_peer; }

private:
    struct Client {
        int slot = 0;  // 0: not joined
        std::vector<std::string> tags;
        std::set<std::string> watched;  // keys of stored values whose changes are sent to this client
        int commands = 0;
    };
    ScriptedRoom& m_room;
    std::map<int, Client> m_clients;
    std::string m_refusal;
    int m_dropAfter = 0;
    WsPeer m_peer;  // must be destroyed first, because its thread uses the other members

    void opened(int line);
    void message(int line, const std::string& text);
    void handle(int line, Client& client, json& command);
    void send(int line, json packet);
    void sendItems(int line, const ScriptedSlot& slot, std::size_t from);
    void join(int line, Client& client, const json& command);
    void check(const Client& client, const json& command);
    void scout(int line, const Client& client, const json& command);
    void bounce(json command);
    void get(int line, json command);
    void set(int line, const Client& client, json command);
    void give(int slot, const ScriptedItem& item);
};
