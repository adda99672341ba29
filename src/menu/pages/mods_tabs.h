// The tabs of the page "Mods", and the parts that they share.
#pragma once
#include "core/types.h"

#include <functional>
#include <string>
#include <vector>

struct IconEntry;

struct ModsTab {
    const char *name, *shortName, *screen;  // shortName: shown if the bar has too little space for the names; screen: name for pad scripts
    bool (*isThere)();                      // false: the tab isn't offered; null: the tab is always offered
    void (*open)();                         // called for every tab when the page opens
    void (*frame)(u32 tapped);              // draws the tab and handles the buttons; `tapped` is 0 while a popup is open
    bool (*back)() = nullptr;               // goes back within the tab; false: the tab already shows its first list
    std::string (*summary)() = nullptr;     // text at the foot of the page while there is no message
};
extern const ModsTab ModsSeedTab, ModsTracksTab, ModsRacersTab, ModsInstalledTab;

struct ModsRow {
    std::string title = {}, mark = {};  // mark: a short word at the right, such as "OFF"
    bool isGrey = false;
};

class ModsList {
public:
    struct Entry {
        std::string key, title;  // key: keeps the cursor on the entry when the list is filled anew
        std::string more = {};   // more text that the search looks through, such as the author
    };
    void fill(std::vector<Entry> entries);
    bool steer(u32 tapped);  // true: a search is being typed
    // `whenEmpty`, `otherWay`: texts for an empty list
    void draw(const std::function<ModsRow(i32 entry)>& row, const char* whenEmpty, const char* otherWay = "") const;
    // shows the search that is being typed, or else the text about the buttons and the cursor's place, such as "3/20"
    void drawFooter(const std::string& text) const;

    i32 chosen() const { return m_visible.empty() ? -1 : m_visible[std::size_t(m_row)]; }
    void choose(const std::string& key);

private:
    void filter();
    void type(u32 tapped);

    std::vector<Entry> m_entries;
    std::vector<std::string> m_folded;  // for the search, in small letters without accents
    std::vector<i32> m_visible;
    i32 m_row = 0;
    std::string m_search;
    bool m_isTyping = false;
    char m_typed[81] = "";
};

inline constexpr const char* ModsInboxWay = "Track folders in the game's\nassets/tracks/inbox\nare installed from here.";

namespace ModsCard {
inline constexpr i32 Middle = 372, Width = 234, Top = 70, Line = 12;
void line(i32 y, const std::string& text, u32 colour = 0);  // signs like * appear as buttons
// For texts from outside the program: signs like * don't become buttons.
void userLine(i32 y, const std::string& text, u32 colour = 0);
void userText(i32 y, const std::string& text, i32 lines);
void picture(const IconEntry* icon, i32 y);  // null: shows "No picture"
void racerBase(i32 y, i32 character);        // names the game's racer on which a custom racer is built
void action(const std::string& state, const std::string& button);
}  // namespace ModsCard

// An open popup gets all buttons.
struct ModsChoice {
    std::string label;
    std::function<void()> choose;
};
namespace ModsPopup {
void run(std::function<bool(u32 tapped)> frame);  // `frame` draws the popup in every frame; true closes the popup
void choose(std::vector<ModsChoice> choices);
void ask(std::string question, std::function<void()> whenYes);
void read(std::string text);
void close();
bool isDrawn();          // also true in the frame in which the popup closes
bool frame(u32 tapped);  // false: no popup is open
}  // namespace ModsPopup

bool Mods_MayRefresh();               // false: something is being installed
void Mods_TurnTab(i32 by);            // by: 1 to the next tab, -1 to the one before
void Mods_Tell(std::string message);  // shows a message, usually until the cursor moves or the tab changes
bool Mods_HasLongMessage();           // true: the message has two lines
void Mods_KeepFree(i32 line);         // line: y at which the text about the buttons begins; a long message stays above that line
