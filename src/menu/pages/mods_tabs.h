// What the tabs of the page "Mods" are made of: a list at the left that can be searched, a card at the right for the chosen entry, and popups on that card.
#pragma once
#include "core/types.h"

#include <functional>
#include <string>
#include <vector>

struct IconEntry;

struct ModsTab {
    const char *name, *shortName, *screen;  // screen: for scripts
    bool (*isThere)();                      // null: always
    void (*open)();                         // with the page
    void (*frame)(u32 tapped);              // draws it and does what the player wants
    bool (*back)() = nullptr;               // from a list within the tab; false: from the page
    std::string (*summary)() = nullptr;     // stands there while nothing else is told
};
extern const ModsTab ModsSeedTab, ModsTracksTab, ModsRacersTab, ModsInstalledTab;

// ---- the list
struct ModsRow {
    std::string title = {}, mark = {};  // the mark stands at the right
    bool isGrey = false;
};

class ModsList {
public:
    struct Entry {
        std::string key, title;  // the cursor stays with the key when the list comes anew
        std::string more = {};   // that a search finds, too
    };
    void fill(std::vector<Entry> entries);
    bool steer(u32 tapped);  // moves, pages and searches; true while a search is typed
    void draw(const std::function<ModsRow(i32 entry)>& row, const char* whenEmpty, const char* otherWay = "") const;  // otherWay: to get something there
    void drawFooter(const std::string& text) const;                                                                   // or the search

    i32 chosen() const { return m_visible.empty() ? -1 : m_visible[std::size_t(m_row)]; }
    void choose(const std::string& key);

private:
    void filter();
    void type(u32 tapped);

    std::vector<Entry> m_entries;
    std::vector<std::string> m_folded;  // what a search is compared with
    std::vector<i32> m_visible;
    i32 m_row = 0;
    std::string m_search;
    bool m_isTyping = false;
    char m_typed[81] = "";
};

inline constexpr const char* ModsInboxWay = "Track folders in the game's\nassets/tracks/inbox\nare installed from here.";

// ---- the card
namespace ModsCard {
inline constexpr i32 Middle = 372, Width = 234, Top = 70, Line = 12;
void line(i32 y, const std::string& text, u32 colour = 0);      // of the program
void userLine(i32 y, const std::string& text, u32 colour = 0);  // of somebody else: shows no buttons
void userText(i32 y, const std::string& text, i32 lines);       // broken into lines
void picture(const IconEntry* icon, i32 y);                     // none: "No picture"
void racerBase(i32 y, i32 character);                           // whom a custom racer is built on
void action(const std::string& state, const std::string& button);
}  // namespace ModsCard

// ---- popups have the pad until they are closed
struct ModsChoice {
    std::string label;
    std::function<void()> choose;
};
namespace ModsPopup {
void run(std::function<bool(u32 tapped)> frame);  // true: closed
void choose(std::vector<ModsChoice> choices);
void ask(std::string question, std::function<void()> whenYes);
void read(std::string text);
void close();
bool isDrawn();          // in this frame, in place of the card
bool frame(u32 tapped);  // for the page: false when none is open
}  // namespace ModsPopup

bool Mods_MayRefresh();               // not while something is installed; then the player is told so
void Mods_TurnTab(i32 by);            // to the next one, or back
void Mods_Tell(std::string message);  // for the player, until he does something else
bool Mods_HasLongMessage();           // it takes the upper line of the buttons, where a card leaves no room above
void Mods_KeepFree(i32 line);         // in this frame the message ends above it
