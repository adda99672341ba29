// The names of a room's games. 150 games are 20 MB of tables, so the connection's thread reads them, and the game's only takes them over.
#pragma once
#include "ap/session/data_package.h"
#include "ap/session/room_bounds.h"
#include "core/types.h"
#include <exception>
#include <map>
#include <memory>
#include <nlohmann/json_fwd.hpp>
#include <set>
#include <string>
#include <unordered_map>
#include <vector>

struct GameNames {
    std::unordered_map<i64, std::string> items, locations;

    void swap(GameNames& other) {
        items.swap(other.items);
        locations.swap(other.locations);
    }
};

struct NamesNews {  // what one packet brings
    std::map<std::string, GameNames> games;
    std::vector<std::string> missing;  // games whose names the server has to be asked for
    bool isOtherRoom = false;          // the names that were known are those of another one
    bool isFull = false;               // no more of them are taken
    std::exception_ptr problem;        // what is wrong with the packet
};

class RoomNames {  // the connection's thread alone calls it
public:
    explicit RoomNames(std::shared_ptr<APDataPackageStore> store) : m_store(std::move(store)) {}
    NamesNews readRoomInfo(const std::string& server, const nlohmann::json& packet);
    NamesNews readDataPackage(const nlohmann::json& data);

    std::size_t most = RoomBounds::Names;  // bytes of memory that they may take

private:
    struct Stamp {  // which names they are
        std::string checksum;
        i64 version = 0;
        std::size_t memory = 0;  // that they take
        bool answers(const Stamp& asked) const;
    };
    const std::shared_ptr<APDataPackageStore> m_store;
    std::string m_room;
    std::map<std::string, Stamp> m_held;
    std::set<std::string> m_asked;  // what nobody asked for is not taken

    static Stamp stampOf(const nlohmann::json& package);
    bool enterRoom(const std::string& room);  // false: it is the same
    bool hold(const std::string& game, const nlohmann::json& package, NamesNews& news);
    bool find(const std::string& game, const Stamp& asked, NamesNews& news);
    void findAll(const nlohmann::json& packet, NamesNews& news);
    void takeAll(const nlohmann::json& data, NamesNews& news);
};
