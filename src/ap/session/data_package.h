// Stores the games' tables of item and location names on the disk, separately for each room, so that one room can't change the names in others.
#pragma once
#include "ap/session/room_bounds.h"
#include <nlohmann/json_fwd.hpp>
#include <string>

inline constexpr const char* ApGameTitle = "Velocity Edge Karts";  // this game's name in every multiworld

class APDataPackageStore {
public:
    virtual ~APDataPackageStore() = default;
    virtual void enterRoom(const std::string&) {}                     // selects the room whose packages are loaded and saved
    virtual void announce(const std::string&, const std::string&) {}  // called on the game's thread with this program's game and its announced checksum
    // `out` may be another version than the requested one, so check it
    virtual bool load(const std::string& game, const std::string& checksum, nlohmann::json& out) = 0;
    virtual bool save(const std::string& game, const nlohmann::json& package) = 0;
};

// Stores each package as a file, in a separate folder for each room. enterRoom, load and save run on the connection's thread.
class DefaultDataPackageStore : public APDataPackageStore {
public:
    DefaultDataPackageStore();  // stores the packages in a folder below `default_cache_dir`
    explicit DefaultDataPackageStore(std::string folder) : m_folder(std::move(folder)), m_room(m_folder) {}

    void enterRoom(const std::string& room) override;
    bool load(const std::string& game, const std::string& checksum, nlohmann::json& out) override;
    bool save(const std::string& game, const nlohmann::json& package) override;

    static std::string default_cache_dir(const std::string& fallbackFolder, const std::string& application);
    // path of the package's file in the room's folder. Characters of `game` such as ":" are left out. Empty: `game` or `checksum` can't be part of a file name
    std::string get_path(const std::string& game, const std::string& checksum) const;

    // Two limits that keep servers from filling the disk.
    std::size_t bytesLeft = RoomBounds::Names;  // bytes that may still be written until the program ends
    // bytes for the packages of all rooms; if there are more, entering a room deletes those of the rooms that were used longest ago
    std::size_t mostOfRooms = RoomBounds::Names;

private:
    const std::string m_folder;
    std::string m_room;  // the room's folder; m_folder until a room is entered
};

// The store of the session. It also remembers the checksum that the server has announced for this game, for the message about a refused seed. Only the game's
// thread uses this checksum.
class RefusalDataPackageStore final : public DefaultDataPackageStore {
public:
    using DefaultDataPackageStore::DefaultDataPackageStore;
    void announce(const std::string& game, const std::string& checksum) override {
        if (game == ApGameTitle) m_checksum = checksum;
    }
    const std::string& checksum() const { return m_checksum; }
    void clearChecksum() { m_checksum.clear(); }

private:
    std::string m_checksum;
};

void ApClient_Say(const std::string& text);
bool is_reserved_name(const std::string& name);  // true for file names that some operating systems refuse, such as "CON" or "a."
