// Pages of the program's own menus. A function describes a page and is called once a frame, so the page is always up to date. Pages can be open over each
// other, each with its own cursor. A new page is one such function: Page roomPage() { return {.title = "Room", .rows = {{.label = "Connect", .hint = "Join the
// room.", .choose = connect}, {.label = "Laps", .value = std::to_string(s_laps), .step = [](i32 by) { s_laps += by; }}}}; } and `Page_Open`(roomPage) shows the
// page. The first page over a menu of the game is opened by `Pages_Begin` instead.
#pragma once
#include "core/ids/sound.h"
#include "core/job.h"
#include "core/types.h"

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct PageField {  // a text that is typed in the page's row
    std::string text = {};
    i32 capacity = 64;  // bytes with the NUL, at most 256
    bool secret = false;
    bool marksCapitals = false;                       // underlines capitals, since a font may have no small letters
    bool takesAllLetters = false;                     // also accepts letters that the game's font doesn't have
    std::function<void(std::string_view)> done = {};  // called with the confirmed text
    bool bySelect = false;                            // SELECT begins the typing, so that confirm can choose the row
};

struct PageRow {
    std::string label = {}, value = {};
    std::string hint = {};                  // text at the foot of the screen while this row is chosen; up to two lines, which '\n' may divide
    std::function<void()> choose = {};      // called by the button for confirm
    std::function<void(i32 by)> step = {};  // called by left (-1) and right (1)
    // Called by square, which then doesn't go back from the page.
    std::function<void()> square = {};
    std::function<void()> select = {};  // called by SELECT
    std::optional<PageField> field = {};
    bool grey = false;        // confirm, left and right have no effect; square and SELECT still work
    i32 bar = -1;             // 0 to 255: length of a bar in place of the value; -1: no bar
    std::string footer = {};  // replaces the page's footer while this row is chosen
    i32 sound = ids::Sound::MenuChoose;
    i32 stepSound = ids::Sound::MenuMove;
};

struct Page {
    std::string title = {};
    std::string text = {};  // shown above the rows
    std::vector<PageRow> rows = {};
    bool centred = false;                        // centres the labels; for pages whose rows have no values
    std::string footer = {};                     // what the buttons do, such as "*: OK   ^: BACK"; empty: depends on the chosen row
    std::function<void()> choose = {};           // called by confirm on a page without rows
    std::function<void()> left = {};             // called when the player goes back, not when the program closes the page
    bool canLeave = true;                        // false: the back button does nothing
    std::function<bool(u32 tapped)> frame = {};  // draws the page and handles the buttons; true closes the page
    std::function<void()> next = {};             // called in place of showing the page; usually closes the page or opens another page
};
using PageMaker = std::function<Page()>;

// `name`: for pad scripts; `whenLeft`: called when the last page has closed
void Pages_Begin(const char* name, PageMaker first, void (*whenLeft)());
void Pages_Leave();                           // closes all pages and calls whenLeft
void Page_Open(PageMaker page, i32 row = 0);  // `row`: where the cursor begins
void Page_Close();                            // closes the top page; after the last page calls whenLeft of `Pages_Begin`

void Page_Tell(std::string title, std::string message);
void Page_Ask(std::string title, std::string question, std::string_view yes, std::function<void()> whenYes);  // `yes`: text of the button, such as "DELETE"

// If the player leaves the page, `whenDone` isn't called.
template <class Result> void Page_Await(std::string title, std::string text, std::function<Result()> work, std::function<void(JobResult<Result>)> whenDone) {
    const auto job = std::make_shared<Job<Result>>();
    if (!job->start(std::move(work))) return Page_Tell(std::move(title), "This can't be done now.");
    Page_Open([job, title = std::move(title), text = std::move(text), whenDone = std::move(whenDone)] {
        Page page = {.title = title, .text = text, .footer = "^: CANCEL"};
        if (auto result = job->take())
            page.next = [whenDone, result = std::move(*result)] {
                Page_Close();
                whenDone(result);
            };
        return page;
    });
}
