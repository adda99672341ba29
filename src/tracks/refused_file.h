// A file or folder that the game can't use, such as a track package, with the reason and a cure.
#pragma once
#include "core/refusal.h"
#include <string>
#include <string_view>

enum class Made { Package, Racer, Patch };

class RefusedFile {
public:
    RefusedFile(std::string path, std::string reason, std::string cure) : m_path(std::move(path)), m_reason(std::move(reason)), m_cure(std::move(cure)) {}
    RefusedFile(Made kind, std::string path, const std::exception& failure);  // takes the reason from `failure`, and looks up a cure for this reason

    const std::string& path() const { return m_path; }  // relative to the game's folder, or a file name
    std::string name() const { return m_title.empty() ? m_path.substr(m_path.rfind('/') + 1) : m_title; }
    std::string why() const { return m_reason + ". " + m_cure; }
    std::string text() const { return m_path + (m_title.empty() ? "" : " (" + m_title + ")") + ": " + why(); }
    void setTitle(std::string title) { m_title = std::move(title); }  // for files whose path alone says too little to the player
    void log(const char* tag = "Tracks") const;

private:
    std::string m_path, m_reason, m_cure, m_title;
};

// A refusal that also names the place of the fault; `what()` returns the sentence without the place.
struct PlacedRefusal : Refusal {
    std::string place;
    PlacedRefusal(const char* sentence, std::string_view place) : Refusal(sentence), place(place) {}
};
template <class Check> auto Refusal_At(std::string_view place, Check check) -> decltype(check()) {
    try {
        return check();
    } catch (const PlacedRefusal& refusal) { throw PlacedRefusal(refusal.what(), std::string(place) + ": " + refusal.place); } catch (const Refusal& refusal) {
        throw PlacedRefusal(refusal.what(), place);
    }
}
