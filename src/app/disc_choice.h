// Decides which disc image the game uses: the one on the command line, the remembered one, one in the game's folder, or one that the player chooses. If
// a room link has started the game, the last image from a command line is tried before the player is asked.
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
    std::function<std::string()> search, pick;  // `search` looks in the usual folders, `pick` lets the player choose. Both return a path, or an empty text.
    std::function<bool(const std::string& question)> ask;
    std::function<bool()> hasGameData;  // if false, the function has logged what is missing
};
const DiscDialogs& DiscDialogs_Usual();

enum class DiscSource { None, Explicit, Saved, Assets, Picked };
struct DiscChoice {
    DiscSource source = DiscSource::None;
    std::string path;
    bool remember = false;  // true: the player has chosen the image and it stays where it is, so its path must be stored for the next start
};
enum class DiscSetup { Continue, ValidationPassed, ValidationFailed, NoGameData };
DiscSetup DiscSetup_ChooseImage(const DiscOptions& options, const DiscDialogs& dialogs, DiscChoice& choice);
