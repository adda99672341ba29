// The item and location names of a room's games. There may be 20 MB of names, so the connection's thread reads them.
#pragma once
#include "ap/session/data_package.h"
#include "ap/session/room_bounds.h"
#include "core/types.h"
#include <atomic>
#include <exception>
#include <map>
#include <memory>
#include <nlohmann/json_fwd.hpp>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

class NameTable {  // item or location names of one game, found by their ids
public:
    NameTable() = default;
    explicit NameTable(const nlohmann::json& idsByName);  // if several names have the same id, the last one counts

    std::optional<std::string_view> find(i64 id) const;
    std::size_t size() const { return m_entries.size(); }
    std::size_t memory() const { return m_entries.capacity() * sizeof(Entry) + m_text.capacity(); }  // used memory in bytes

private:
    struct Entry {
        i64 id;
        u32 start, length;  // place in m_text
    };
    std::vector<Entry> m_entries;  // sorted by id
    std::string m_text;
};

struct GameNames {
    NameTable items, locations;
};
using SharedNames = std::shared_ptr<const GameNames>;

struct NamesNews {  // what one packet from the room changes about the names
    std::map<std::string, SharedNames> games;
    std::vector<std::string> missing;  // games whose names must be requested from the server
    bool isOtherRoom = false;          // true: `games` replaces the earlier names; false: `games` adds to them
    bool isFull = false;               // true: the memory limit is reached, so names are missing; requests for names that still wait are dropped
    std::exception_ptr problem;        // error in the packet, to be thrown again on the game's thread; null: none
};

class RoomNames {  // reads the names of a room's games from the disk and from the server's packets; used only by the connection's thread
public:
    explicit RoomNames(std::shared_ptr<APDataPackageStore> store) : m_store(std::move(store)) {}
    NamesNews readRoomInfo(const std::string& server, const nlohmann::json& packet);
    NamesNews readDataPackage(const nlohmann::json& data);

    // limit in bytes for all names in memory. The last room's names count, too, until the game's thread has dropped them
    std::size_t most = RoomBounds::Names;

private:
    struct Stamp {  // identifies a version of a game's names
        std::string checksum;
        i64 version = 0;
        bool answers(const Stamp& asked) const;
    };
    const std::shared_ptr<APDataPackageStore> m_store;
    std::string m_room;
    std::map<std::string, Stamp> m_held;
    const std::shared_ptr<std::atomic<std::size_t>> m_memory = std::make_shared<std::atomic<std::size_t>>();  // bytes of all names that still exist
    std::set<std::string> m_asked;  // requested games; packages that were not requested are ignored

    static Stamp stampOf(const nlohmann::json& package);
    bool enterRoom(const std::string& room);  // forgets the names of the last room; false: the room is still the same
    SharedNames shared(GameNames names) const;
    bool hold(const std::string& game, const nlohmann::json& package, NamesNews& news);
    bool find(const std::string& game, const Stamp& asked, NamesNews& news);
    void findAll(const nlohmann::json& packet, NamesNews& news);
    void takeAll(const nlohmann::json& data, NamesNews& news);
};
