// The client of the multiworld protocol: JSON packets over one WebSocket. Call poll() once a frame; all handlers run inside it, except that renewLine and
// closeLine report the end of the connection immediately. The client itself never gives up trying to connect. Handlers may send commands but must not destroy
// the client. Commands may throw exceptions, for example if there is no connection.
#pragma once
#include "ap/session/room_names.h"
#include "core/types.h"
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <nlohmann/json_fwd.hpp>
#include <optional>
#include <set>
#include <string>
#include <vector>

struct SeedReading;
namespace wslink {
class WS;
enum class LineEnd;
}  // namespace wslink

class APClient {
public:
    using json = nlohmann::json;
    using Ids = std::vector<i64>;
    using Texts = std::vector<std::string>;

    enum class State { DISCONNECTED, SOCKET_CONNECTING, SOCKET_CONNECTED, ROOM_INFO, SLOT_CONNECTED };

    struct NetworkItem {
        i64 item = 0, location = 0;
        i32 player = 0;
        u32 flags = 0;
        i32 index = -1;  // position in the slot's list of received items; -1: the item was only mentioned, not received
    };
    struct NetworkPlayer {
        i32 team, slot;
        std::string alias, name;
    };
    using Players = std::map<std::pair<i32, i32>, NetworkPlayer>;  // by team and slot
    struct NetworkSlot {
        std::string name, game;
        i32 type;
        std::vector<i32> group_members;
    };
    struct NetworkVersion {
        i32 major = 0, minor = 0, build = 0;
        auto operator<=>(const NetworkVersion&) const = default;
    };
    struct DataStorageOperation;  // defined in ap_storage_operation.h

    struct TextNode {  // a part of a message: text, or the id of a player, an item or a location
        std::string type, color, text;
        i32 player = 0;
        u32 flags = 0;
        i32 hintStatus = 0;
    };
    struct PrintJSONArgs {
        std::vector<TextNode> data;
        std::string type;
        std::optional<i32> receiving;
        std::optional<NetworkItem> item;
        std::optional<bool> found;
        std::optional<i32> team, slot;
        std::optional<std::string> message;
        std::optional<Texts> tags;
        std::optional<i32> countdown;
    };

    // uri: an address without a scheme is tried with wss:// and ws:// in turn. certificateStore: file with trusted certificates; empty: the system's own.
    // store: keeps item and location names; null: the client creates its own store.
    APClient(std::string uuid, std::string game, std::string uri, std::string certificateStore, std::shared_ptr<APDataPackageStore> store);
    ~APClient();
    APClient(const APClient&) = delete;
    APClient& operator=(const APClient&) = delete;

    // False: both wss:// and ws:// may be tried. Call `useOnlyTls` and `tryWithoutTls` only before the first poll.
    bool isSchemeGiven() const { return !m_schemeNotGiven; }
    void useOnlyTls() { m_schemeNotGiven = false; }
    void tryWithoutTls() { switchScheme(); }  // begins with ws://; if that fails, wss:// is tried

    void poll();
    wslink::LineEnd howLineEnded() const { return m_lineEnd; }
    void renewLine(std::string uri = {});          // closes the connection; the next poll opens it again, at `uri` if that isn't empty
    void connectNow() { m_connectNow = true; }     // after a lost connection: the next poll doesn't wait before it connects again
    void closeLine();                              // closes the connection. Call no poll() before renewLine, since poll() would connect again
    void refuseSlot() { m_isSlotRefused = true; }  // call in the slot-connected handler: brings back the previous team, slot, players and locations

    State state() const { return m_state; }
    const std::string& uri() const { return m_uri; }
    const std::string& seedName() const { return m_seedName; }  // empty before RoomInfo has arrived and after the connection has ended
    // The values from here to `missingLocations` stay when the connection ends.
    const std::string& slotName() const { return m_slotName; }
    i32 team() const { return m_team; }
    i32 slot() const { return m_slot; }
    const Players& players() const { return m_players; }
    const std::map<i32, NetworkSlot>& slotInfo() const { return m_slotInfo; }
    const std::set<i64>& checkedLocations() const { return m_checked; }
    const std::set<i64>& missingLocations() const { return m_missing; }
    bool dataPackageValid() const { return m_packageValid; }                // false: names of items or locations may still be missing
    void setChecksAwaitServer(bool await) { m_checksAwaitServer = await; }  // true: sent checks stay in `missingLocations` until the server confirms them

    // A command returns false only if nothing was sent and nothing is stored for later.
    bool ConnectSlot(const std::string& name, const std::string& password, int itemsHandling, const Texts& tags, const NetworkVersion& version);
    bool ConnectUpdate(bool sendItemsHandling, int itemsHandling, bool sendTags, const Texts& tags);
    bool LocationChecks(const Ids& locations);
    bool LocationScouts(const Ids& locations, int createAsHint);
    bool StatusUpdate(int status);
    bool Sync();  // asks the room to send all items again
    bool Say(const std::string& text);
    bool Bounce(const json& data, const Texts& games, const std::vector<int>& slots, const Texts& tags);
    bool Get(const Texts& keys, const json& extras);
    bool Set(const std::string& key, const json& initial, bool wantReply, const std::vector<DataStorageOperation>& operations, const json& extras);
    bool SetNotify(const Texts& keys);
    bool CreateHints(const Ids& locations, int player = OwnSlot, int status = NoStatus);
    bool UpdateHint(int player, i64 location, int status);
    bool GetDataPackage(const Texts& games);
    static constexpr int OwnSlot = -1, NoStatus = INT32_MIN;

    std::string_view get_item_name(i64 item, const std::string& game) const;  // "Unknown" if the name is not known
    std::string_view get_location_name(i64 location, const std::string& game) const;
    const std::string& get_player_game(i32 slot) const;

    using Notice = std::function<void()>;
    template <class... A> using Handler = std::function<void(A...)>;
    void set_socket_connected_handler(Notice h) { m_on.socketConnected = std::move(h); }
    void set_socket_error_handler(Handler<const std::string&> h) { m_on.socketError = std::move(h); }
    void set_socket_disconnected_handler(Notice h) { m_on.socketDisconnected = std::move(h); }
    // The handler gets the slot data and the result of `readSlotData`, which is null without that function.
    void set_slot_connected_handler(Handler<const json&, const std::shared_ptr<SeedReading>&> h) { m_on.slotConnected = std::move(h); }
    void set_slot_refused_handler(Handler<const Texts&> h) { m_on.slotRefused = std::move(h); }
    void set_room_info_handler(Notice h) { m_on.roomInfo = std::move(h); }
    void set_room_update_handler(Notice h) { m_on.roomUpdate = std::move(h); }  // only tests use this handler
    void set_items_received_handler(Handler<const std::vector<NetworkItem>&> h) { m_on.itemsReceived = std::move(h); }
    void set_location_info_handler(Handler<const std::vector<NetworkItem>&> h) { m_on.locationInfo = std::move(h); }
    void set_data_package_changed_handler(Notice h) { m_on.dataPackageChanged = std::move(h); }  // only tests use this handler
    void set_print_handler(Handler<const std::string&> h) { m_on.print = std::move(h); }         // unused at present
    void set_print_json_handler(Handler<const PrintJSONArgs&> h) { m_on.printJson = std::move(h); }
    // Clients of the room send each other these packets, for example for a death. The handler gets the whole packet, but long texts are cut.
    void set_bounced_handler(Handler<const json&> h) { m_on.bounced = std::move(h); }
    void set_location_checked_handler(Handler<const Ids&> h) { m_on.locationChecked = std::move(h); }
    void set_retrieved_handler(Handler<const json&> h) { m_on.retrieved = std::move(h); }  // gets the answer to one `Get`: an object with the value of each key
    void set_set_reply_handler(Handler<const std::string&, const json&, const json&> h) { m_on.setReply = std::move(h); }  // gets key, new value and old value

    u32 (*clock)();  // milliseconds, may wrap around; tests replace the clock
    // Reads the seed for the slot-connected handler; runs on the connection's thread, before that handler.
    std::shared_ptr<SeedReading> (*readSlotData)(const json& slotData) = nullptr;

private:
    struct HintUpdate {
        int status;
        i64 location;
        int player;
    };
    using Table = NameTable GameNames::*;
    struct Handlers {
        Notice socketConnected, socketDisconnected, roomInfo, roomUpdate, dataPackageChanged;
        Handler<const std::string&> socketError, print;
        Handler<const json&, const std::shared_ptr<SeedReading>&> slotConnected;
        Handler<const json&> bounced, retrieved;
        Handler<const Texts&> slotRefused;
        Handler<const std::vector<NetworkItem>&> itemsReceived, locationInfo;
        Handler<const PrintJSONArgs&> printJson;
        Handler<const Ids&> locationChecked;
        Handler<const std::string&, const json&, const json&> setReply;
    };

    std::string m_uri;
    const std::string m_game, m_uuid, m_certificateStore;
    std::unique_ptr<wslink::WS> m_socket;
    State m_state = State::DISCONNECTED;
    bool m_schemeNotGiven = false;
    Handlers m_on;

    u32 m_lastAttempt = 0;
    u32 m_reconnectInterval;
    bool m_connectNow = true;
    wslink::LineEnd m_lineEnd{};

    std::set<i64> m_queuedChecks;
    std::map<int, std::set<i64>> m_queuedScouts;  // locations whose LocationScouts request waits for a connection, by `createAsHint`
    std::vector<HintUpdate> m_queuedHintUpdates;
    std::map<std::pair<int, int>, std::set<i64>> m_queuedHints;  // locations whose hints wait for a connection, by player and hint status

    std::string m_seedName, m_slotName;
    NetworkVersion m_serverVersion;
    i32 m_team = -1, m_slot = -1;
    Players m_players;
    std::map<i32, NetworkSlot> m_slotInfo;
    std::set<i64> m_checked, m_missing;
    bool m_checksAwaitServer = false, m_isSlotRefused = false;

    const std::shared_ptr<APDataPackageStore> m_store;
    const std::shared_ptr<RoomNames> m_roomNames;  // used only by the connection's thread
    std::map<std::string, SharedNames> m_names;
    bool m_packageValid = false;
    int m_packageRequests = 0;          // requests for names that have no valid answer yet, including unsent ones
    int m_packagesOnWay = 0;            // requests for names that were sent and not answered yet
    std::deque<Texts> m_packagesToAsk;  // unsent requests for names; each is a list of games
    // Unanswered `Get` commands without keys. Their answer means that the values requested before have arrived.
    int m_getsOnWay = 0;

    struct PacketReader;
    struct Message;  // a message that was read, with its tasks for the game's thread

    void connect_socket();
    void switchScheme();
    void askForPackages();
    void onopen();
    void onclose();
    void onerror(const std::string& text);
    std::function<std::function<bool()>(const std::string&)> messageReader();
    bool takeNext(Message& message);  // carries out the message's next packet; true: nothing of the message is left
    void takeNames(NamesNews& news);
    void send(const json& command);
    bool sendFrom(State lowest, const json& command);

    void sendQueuedChecks();
    void sendQueuedHints();
    std::string_view findName(Table table, i64 id, const std::string& game) const;
};
