// The tabs of the page "Mods", and the parts that they share: a list that can be searched, a card for the chosen entry, popups, and messages for the player.
#pragma once
#include "core/types.h"

#include <functional>
#include <string>
#include <vector>

struct IconEntry;

struct ModsTab {
    const char *name, *shortName, *screen;  // shortName: shown if the bar has no room for the names; screen: name for pad scripts
    bool (*isThere)();                      // false: the tab isn't offered now; null: the tab is always offered
    void (*open)();                         // called for every tab when the page opens
    void (*frame)(u32 tapped);              // called once a frame: draws the tab and handles the buttons; tapped: 0 while a popup has the buttons
    bool (*back)() = nullptr;               // goes back from a list within the tab; false: no such list is open
    std::string (*summary)() = nullptr;     // text at the foot of the page while there is no message
};
extern const ModsTab ModsSeedTab, ModsTracksTab, ModsRacersTab, ModsInstalledTab;

// ---- the list
struct ModsRow {
    std::string title = {}, mark = {};  // mark: a short word at the right, such as "OFF"
    bool isGrey = false;
};

class ModsList {
public:
    struct Entry {
        std::string key, title;  // key: identifies the entry, so that the cursor stays on it when the list is filled again
        std::string more = {};   // more text that the search looks through, such as the author
    };
    void fill(std::vector<Entry> entries);
    bool steer(u32 tapped);  // moves the cursor, turns pages and searches; true while a search is typed
    // whenEmpty: text in place of a list without entries; otherWay: second text below that one
    void draw(const std::function<ModsRow(i32 entry)>& row, const char* whenEmpty, const char* otherWay = "") const;
    // shows the text about the buttons or the search that is being typed, and the cursor's place, such as "3/20"
    void drawFooter(const std::string& text) const;

    i32 chosen() const { return m_visible.empty() ? -1 : m_visible[std::size_t(m_row)]; }
    void choose(const std::string& key);

private:
    void filter();
    void type(u32 tapped);

    std::vector<Entry> m_entries;
    std::vector<std::string> m_folded;  // for the search: title and `more` of each entry, in small letters without accents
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
void line(i32 y, const std::string& text, u32 colour = 0);  // for the program's own texts, in which signs like * appear as buttons
// for texts from outside the program, such as a track's title: signs like * don't become buttons
void userLine(i32 y, const std::string& text, u32 colour = 0);
void userText(i32 y, const std::string& text, i32 lines);  // like userLine, but the text may take up to `lines` lines
void picture(const IconEntry* icon, i32 y);                // null: shows "No picture"
void racerBase(i32 y, i32 character);                      // names the game's racer on which a custom racer is built
void action(const std::string& state, const std::string& button);
}  // namespace ModsCard

// ---- popups have the pad until they are closed
struct ModsChoice {
    std::string label;
    std::function<void()> choose;
};
namespace ModsPopup {
void run(std::function<bool(u32 tapped)> frame);  // opens a popup; `frame` runs in every frame, draws the popup, and returns true to close the popup
void choose(std::vector<ModsChoice> choices);
void ask(std::string question, std::function<void()> whenYes);
void read(std::string text);
void close();
bool isDrawn();          // true: a popup is drawn in this frame, so the tab leaves out its card and footer
bool frame(u32 tapped);  // draws the open popup and gives it the buttons; false: no popup is open
}  // namespace ModsPopup

bool Mods_MayRefresh();               // call before a list is read anew; false: something is being installed, and a message asks the player to wait
void Mods_TurnTab(i32 by);            // by: 1 to the next tab, -1 to the one before
void Mods_Tell(std::string message);  // shows a message until the cursor moves or the tab changes
bool Mods_HasLongMessage();           // true: the message has two lines, so the buttons may take only one
void Mods_KeepFree(i32 line);         // line: y at which the text about the buttons begins; a long message stays above that line
