// Which disc image the game plays from: the one of the command line, the remembered one, one in the game's folder, or one that the player shows us.
// A room link names none: where there is no other, it starts with the one that the command line named last.
#pragma once
#include <functional>
#include <string>

struct DiscOptions {
    const char* image = nullptr;  // of --disc
    bool validateOnly = false;    // of --validate-disc: no dialogs, no game
    bool isForLink = false;       // a room link starts the game
};
enum class DiscArguments { Ok, GivenTwice, PathMissing };
DiscArguments CommandLine_ParseDiscOptions(int argc, const char* const* argv, DiscOptions& options);  // a refusal has told why

struct DiscDialogs {
    std::function<std::string()> search, pick;  // a path, or nothing
    std::function<bool(const std::string& question)> ask;
    std::function<bool()> hasGameData;  // else it has told what is missing
};
const DiscDialogs& DiscDialogs_Usual();

enum class DiscSource { None, Explicit, Saved, Assets, Picked };
struct DiscChoice {
    DiscSource source = DiscSource::None;
    std::string path;
    bool remember = false;  // it lies outside the game's folder
};
enum class DiscSetup { Continue, ValidationPassed, ValidationFailed, NoGameData };
DiscSetup DiscSetup_ChooseImage(const DiscOptions& options, const DiscDialogs& dialogs, DiscChoice& choice);
