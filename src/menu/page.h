// Pages of the program's own menus. A function describes a page and is asked once a frame, so the page always shows what is true now. Pages lie on one
// another, each with its own cursor. A new page is one such function:
//
//     Page roomPage() {
//         return {.title = "Room", .rows = {{.label = "Connect", .hint = "Join the room.", .choose = connect},
//                                           {.label = "Laps", .value = std::to_string(s_laps), .step = [](i32 by) { s_laps += by; }}}};
//     }
//
// and Page_Open(roomPage) shows it. Whoever opens the first one from a menu of the game calls Pages_Begin.
#pragma once
#include "core/ids/sound.h"
#include "core/job.h"
#include "core/types.h"

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct PageField {  // a text that is typed in its row
    std::string text = {};
    i32 capacity = 64;  // bytes, with the NUL
    bool secret = false;
    bool marksCapitals = false;                       // the game's font has no small letters
    bool takesAllLetters = false;                     // also those that the font shows as others
    std::function<void(std::string_view)> done = {};  // when the player confirms it
    bool bySelect = false;                            // SELECT begins to type, so that confirm can choose the row
};

struct PageRow {
    std::string label = {}, value = {};
    std::string hint = {};                  // at the foot of the screen, in two lines; '\n' may stand between them
    std::function<void()> choose = {};      // confirm
    std::function<void(i32 by)> step = {};  // left -1, right 1
    std::function<void()> square = {};      // what it does tells the page's footer
    std::function<void()> select = {};      // SELECT; its hint tells it
    std::optional<PageField> field = {};    // confirm begins to type
    bool grey = false;                      // can't be chosen now
    i32 bar = -1;                           // 0 to 255: shown in place of the value
    std::string footer = {};                // in place of the page's
    i32 sound = ids::Sound::MenuChoose;     // of choosing it
    i32 stepSound = ids::Sound::MenuMove;
};

struct Page {
    std::string title = {};
    std::string text = {};                       // above the rows
    std::vector<PageRow> rows = {};              // they scroll when there are too many
    bool centred = false;                        // rows that only have a label
    std::string footer = {};                     // what the buttons do, as "*: OK   ^: BACK", where the rows don't tell it
    std::function<void()> choose = {};           // confirm on a page without rows
    std::function<void()> left = {};             // the player went back from here
    bool canLeave = true;                        // with the button for back
    std::function<bool(u32 tapped)> frame = {};  // of a page that draws and steers itself: true when it was left
    std::function<void()> next = {};             // instead of showing it
};
using PageMaker = std::function<Page()>;

void Pages_Begin(const char* name, PageMaker first, void (*whenLeft)());  // the whole screen; whenLeft opens what was there before
void Pages_Leave();                                                       // all of them
void Page_Open(PageMaker page, i32 row = 0);                              // over the one that is open; row: where its cursor begins
void Page_Close();                                                        // the one on top

void Page_Tell(std::string title, std::string message);
void Page_Ask(std::string title, std::string question, std::string_view yes, std::function<void()> whenYes);  // yes: what the button says, as "DELETE"

// The page of a job that runs. Whoever leaves the page stops the job, and whenDone is not called.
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
