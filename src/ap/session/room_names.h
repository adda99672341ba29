// The item and location names of a room's games. Those of 150 games can be 20 MB, so the connection's thread reads them, and the game's thread only takes over
// the result.
#pragma once
#include "ap/session/data_package.h"
#include "ap/session/room_bounds.h"
#include "core/id_table.h"
#include <exception>
#include <map>
#include <memory>
#include <nlohmann/json_fwd.hpp>
#include <set>
#include <string>
#include <vector>

struct GameNames {
    IdTable<std::string> items, locations;

    void swap(GameNames& other) {
        items.swap(other.items);
        locations.swap(other.locations);
    }
};

struct NamesNews {  // what one packet from the room changes about the names
    std::map<std::string, GameNames> games;
    std::vector<std::string> missing;  // games whose names must be requested from the server
    bool isOtherRoom = false;          // all earlier names must be dropped
    bool isFull = false;               // names were left out because of the memory limit
    std::exception_ptr problem;        // error in the packet
};

class RoomNames {  // only used by the connection's thread
public:
    explicit RoomNames(std::shared_ptr<APDataPackageStore> store) : m_store(std::move(store)) {}
    NamesNews readRoomInfo(const std::string& server, const nlohmann::json& packet);
    NamesNews readDataPackage(const nlohmann::json& data);

    std::size_t most = RoomBounds::Names;  // bytes of memory for all names

private:
    struct Stamp {  // identifies a version of a game's names
        std::string checksum;
        i64 version = 0;
        std::size_t memory = 0;  // bytes that the names take
        bool answers(const Stamp& asked) const;
    };
    const std::shared_ptr<APDataPackageStore> m_store;
    std::string m_room;
    std::map<std::string, Stamp> m_held;
    std::set<std::string> m_asked;  // requested games; packages that were not requested are ignored

    static Stamp stampOf(const nlohmann::json& package);
    bool enterRoom(const std::string& room);  // false: still the same room
    bool hold(const std::string& game, const nlohmann::json& package, NamesNews& news);
    bool find(const std::string& game, const Stamp& asked, NamesNews& news);
    void findAll(const nlohmann::json& packet, NamesNews& news);
    void takeAll(const nlohmann::json& data, NamesNews& news);
};
