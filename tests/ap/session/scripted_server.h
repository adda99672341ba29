// A multiworld server for the tests: one room that keeps its slots, checks, items and data storage, and does what a test tells it.
// The room outlives the server, so that a test can stop one and start the next.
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
    std::vector<ScriptedItem> items{};  // received so far
};
struct ScriptedRoom {
    std::mutex lock;  // for tests that look in while a server runs
    std::string seed = "seed-1", password;
    std::vector<int> version{0, 6, 7};
    std::vector<ScriptedSlot> slots;
    std::map<i64, ScriptedItem> placed;  // what a location holds; player is who gets it
    std::map<std::string, nlohmann::json> packages;
    std::map<std::string, nlohmann::json> storage;

    std::map<i64, int> checkCount;         // how often a check came in
    std::vector<nlohmann::json> received;  // every command, in order; kept only while keepCommands is set
    bool keepCommands = true;
    bool isDeaf = false;  // checks get lost on their way
    bool isMute = false;  // and items

    struct Save {
        std::vector<ScriptedSlot> slots;
        std::map<std::string, nlohmann::json> storage;
    };
    Save save();
    void setBack(const Save& save);  // to an older one. Who is joined has to join again

    ScriptedSlot& slot(int number);
    std::vector<nlohmann::json> commands(const std::string& cmd);  // taken under the lock
};

class ScriptedServer {
public:
    using json = nlohmann::json;

    explicit ScriptedServer(ScriptedRoom& room, int port = 0, const PeerCertificate* certificate = nullptr);

    int port() const { return m_peer.port(); }
    std::string address(const char* scheme = "ws://", const char* host = "127.0.0.1") const;
    int connections();                      // open at the moment
    void refuseWith(std::string error);     // every Connect, until it is empty
    void dropAll();                         // cuts every connection
    void dropAfter(int commands);           // cuts each connection after so many commands; 0: never
    void sendAll(const std::string& text);  // as it is, broken or not
    void giveItem(int slot, ScriptedItem item);
    std::function<void()> afterMessage;  // on the server's thread, when a client's message was answered: what it does then comes in step with the game
    WsPeer& peer() { return m_peer; }

private:
    struct Client {
        int slot = 0;  // 0: not joined
        std::vector<std::string> tags;
        std::set<std::string> watched;  // data-storage keys
        int commands = 0;
    };
    ScriptedRoom& m_room;
    std::map<int, Client> m_clients;
    std::string m_refusal;
    int m_dropAfter = 0;
    WsPeer m_peer;  // last: its thread uses the rest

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
