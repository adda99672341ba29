// Decides which disc image the game uses.
#pragma once
#include <functional>
#include <string>

struct DiscOptions {
    const char* image = nullptr;  // path given with --disc; null: the option is missing
    bool validateOnly = false;    // true after --validate-disc: the program only checks the disc image, asks nothing and ends
    bool isForLink = false;       // true: a room link has started the game, so an image that was once given with --disc is tried, too
};
enum class DiscArguments { Ok, GivenTwice, PathMissing };
DiscArguments CommandLine_ParseDiscOptions(int argc, const char* const* argv, DiscOptions& options);  // any result but Ok: the reason has been printed

struct DiscDialogs {
    // search: path of a disc image; pick: path of the file that the player has chosen, which may be no disc image. Empty: none
    std::function<std::string()> search, pick;
    std::function<bool(const std::string& question)> ask;
    std::function<bool()> hasGameData;  // false: the function has logged what is missing
};
const DiscDialogs& DiscDialogs_Usual();

enum class DiscSource { None, Explicit, Saved, Assets, Picked };
struct DiscChoice {
    DiscSource source = DiscSource::None;
    std::string path;
    bool remember = false;  // true: `path` must be stored for the next start
};
enum class DiscSetup { Continue, ValidationPassed, ValidationFailed, NoGameData };
DiscSetup DiscSetup_ChooseImage(const DiscOptions& options, const DiscDialogs& dialogs, DiscChoice& choice);
