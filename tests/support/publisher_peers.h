// Simulates the internet hosts from which the program gets tracks and racers.
#pragma once
#include "tests/support/https_peer.h"

#include <map>
#include <nlohmann/json.hpp>
#include <vector>

class PublisherPeers {
public:
    PublisherPeers();
    nlohmann::json hosts() const;  // ports and certificate files of both servers, for `PlayFolder::stage`

    void put(const std::string& path, std::string body);  // available from both hosts
    void put(const std::string& path, const std::vector<unsigned char>& body) { put(path, std::string(body.begin(), body.end())); }
    void putRaw(const std::string& path, std::string answer);  // `answer` includes its headers; the connection closes afterwards
    void remove(const std::string& path);
    int asked(const std::string& path) const;

    void putRegistry(const nlohmann::json& registry);
    void putConsent(const nlohmann::json& consent);
    void allowAuthor(int id);                         // permits only this author's tracks
    void putCatalogue(const nlohmann::json& tracks);  // offers the tracks in pages of 100
    static std::string cataloguePage(std::size_t number);

private:
    bool answer(const std::string& request, const HttpsPeer::Send& send);

    mutable std::mutex m_lock;
    struct Answer {
        std::string text;
        bool closes = false;
    };
    std::map<std::string, Answer> m_answers;
    std::map<std::string, int> m_asked;
    HttpsPeer m_service, m_files;
};

// A track of the track service, with its files.
struct PeerTrack {
    int id = 1, author = 7;
    std::string name = "Maple Circuit", version = "1.0.0";
    std::vector<unsigned char> lev, vrm, sca;  // level, textures and music; an empty file isn't in the track's lists

    int levId() const { return id * 10 + 1; }
    int vrmId() const { return id * 10 + 2; }
    int scaId() const { return id * 10 + 3; }
    nlohmann::json rows(int apiVersion) const;  // the track's downloads, as version 2 or 3 of the service's interface lists them
    nlohmann::json row() const;                 // the track's entry in the service's list of all tracks
    void publish(PublisherPeers& peers) const;  // offers the files, and their list for version 2 of the interface; `row` has the list for version 3
};
std::vector<unsigned char> SmallSca();  // a valid music file with one sample and a very short song
