// Where the games' packages (tables of item and location names) are kept between two connections: one file for each game and checksum. A checksum
// also covers what no server sends, so nobody can tell whether a package is the one that it names. What a room has said is therefore kept for that
// room alone, or it could name the items of all others.
#pragma once
#include <future>
#include <nlohmann/json_fwd.hpp>
#include <string>

inline constexpr const char* ApGameTitle = "Velocity Edge Karts";  // this game's name in every multiworld

class APDataPackageStore {
public:
    virtual ~APDataPackageStore() = default;
    virtual void enterRoom(const std::string&) {}                     // whose packages are loaded and saved from now on
    virtual void announce(const std::string&, const std::string&) {}  // game and checksum, as the server has it; on the game's thread
    virtual bool load(const std::string& game, const std::string& checksum, nlohmann::json& out) = 0;  // the caller compares the checksum
    virtual bool save(const std::string& game, const nlohmann::json& package) = 0;
};

// All of it is the connection's thread's.
class DefaultDataPackageStore : public APDataPackageStore {
public:
    DefaultDataPackageStore();  // in default_cache_dir
    explicit DefaultDataPackageStore(std::string folder) : m_folder(std::move(folder)), m_room(m_folder) {}

    void enterRoom(const std::string& room) override;
    bool load(const std::string& game, const std::string& checksum, nlohmann::json& out) override;
    bool save(const std::string& game, const nlohmann::json& package) override;

    static std::string default_cache_dir(const std::string& fallbackFolder, const std::string& application);
    std::string get_path(const std::string& game, const std::string& checksum) const;  // empty when the names make no file name

    // No server can fill the disk. A new package of a game takes the old one's place, and the rooms that were entered last keep theirs.
    std::size_t bytesLeft = 128 << 20;    // to write while the program runs
    std::size_t mostOfRooms = 512 << 20;  // bytes of all rooms when one is entered

private:
    const std::string m_folder;
    std::string m_room;           // its folder; the whole one until a room was entered
    std::future<void> m_writing;  // the last file that was saved, and with it all before: a slow disk must not hold the game
};

// The session's: also remembers which checksum the server announced for this game. That is the game's thread's.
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
bool is_reserved_name(const std::string& name);  // no file or folder may be called so on every system
