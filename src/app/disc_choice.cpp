/*
 * Reads the disc options from the command line, then settles on a disc image by trying the
 * candidates in a fixed order. DiscSetup_ChooseImage loads the settings first, lets findImage go
 * from the requested path through the remembered one and the game folder to the player, and
 * finally either reports the result or stores the path. The search, the questions and the check
 * for game data come in through DiscDialogs, so a caller can replace them.
 */
#include "app/disc_choice.h"

#include "app/disc_dialogs.h"
#include "core/disc_path.h"
#include "core/files.h"
#include "core/log.h"
#include "core/settings.h"
#include "game/engine/loading/disc_survey.h"
#include "psx/disc/assets.h"
#include "psx/disc/disc.h"
#include <cstdio>
#include <string_view>

// Unknown arguments are ignored. `options` keeps the pointer from argv and not a copy, so argv
// must outlive it. After an error the options may be partly filled.
DiscArguments CommandLine_ParseDiscOptions(int argc, const char* const* argv, DiscOptions& options) {
    options = {};
    for (int i = 1; i < argc; ++i) {
        const std::string_view argument = argv[i];
        if (argument == "--validate-disc") options.validateOnly = true;
        if (argument != "--disc") continue;
        if (options.image) {
            NativeLog_PrintError("[VEK Native] --disc was given more than once; give it a single disc image path\n");
            return DiscArguments::GivenTwice;
        }
        // Steps over the path, so that it isn't read as an option itself. If --disc is the last of
        // two arguments, i goes from 1 to 2, which equals argc, and there is no path.
        if (++i == argc) {
            NativeLog_PrintError("[VEK Native] --disc needs a disc image path, for example --disc \"C:\\Games\\vek-u.bin\"\n");
            return DiscArguments::PathMissing;
        }
        options.image = argv[i];
    }
    return DiscArguments::Ok;
}

const DiscDialogs& DiscDialogs_Usual() {
    static const DiscDialogs usual{DiscSearch_Run, DiscPicker_Run, DiscQuestion_Ask, Assets_CheckMedia};
    return usual;
}

static bool isUsable(const std::string& path) { return Disc_UseCandidate(path) == DiscCheck::Valid; }

// Asks again until the player picks a usable image or the picker returns an empty path, which ends
// the loop without a choice.
static std::string pickByHand(const DiscDialogs& dialogs) {
    for (;;) {
        const std::string path = dialogs.pick();
        if (path.empty() || isUsable(path)) return path;
        NativeConsole_PrintLine("That file is not a valid Velocity Edge Karts NTSC-U disc image.");
    }
}

static std::string askForImage(const DiscDialogs& dialogs) {
    const std::string found = dialogs.search();
    const auto question = [&] {
        return "Found your Velocity Edge Karts disc image:\n\n" + found + "\n\nUse it? If you choose No, you can pick the file yourself.";
    };
    // If nothing was found, the player says No or the image turns out to be unusable, the player
    // picks by hand. The question is built only when there is a path to show.
    if (!found.empty() && dialogs.ask(question()) && isUsable(found)) return found;
    return pickByHand(dialogs);
}

// `picked` has already passed isUsable. A valid image in the game folder wins over it without a
// question. Only a picked image that stays outside that folder is marked to be remembered, since
// findImage looks in the game folder anyway.
static DiscChoice keepPicked(const std::string& picked, const DiscDialogs& dialogs) {
    const std::string inGame = Assets_JoinPath(DiscFileName);
    const bool isTaken = !inGame.empty() && File_IsRegular(inGame);
    if (isTaken && Disc_IsValidImage(inGame) && isUsable(inGame)) return {DiscSource::Assets, inGame};
    const bool mayCopy =
        !inGame.empty() && dialogs.ask(isTaken ? "The file in the game folder is not a valid disc image. Replace it with the selected one?"
                                               : "Copy this disc image into the game folder? If you choose No, the game will remember where it is.");
    if (mayCopy && Disc_CopyIntoGameFolder(picked, inGame)) return {DiscSource::Assets, inGame};
    if (mayCopy) NativeConsole_PrintLine("could not copy the disc image into the game folder; the game will remember where it is");
    return {DiscSource::Picked, picked, true};
}

// An unusable --disc path ends the search instead of falling back to another image, whereas an
// unusable remembered path only leads on to the next candidate.
static DiscChoice findImage(const DiscOptions& options, const DiscDialogs& dialogs) {
    if (options.image) {
        if (isUsable(options.image)) return {DiscSource::Explicit, options.image};
        NativeConsole_PrintLine("the requested disc image is not a valid Velocity Edge Karts NTSC-U disc image");
        return {};
    }
    const std::string remembered = DiscPath_ReadRemembered();
    if (!remembered.empty()) {
        if (isUsable(remembered)) return {DiscSource::Saved, remembered};
        NativeConsole_PrintLine("the remembered disc image is no longer usable; looking in the game folder");
    }
    if (Disc_FindInAssets()) return {DiscSource::Assets, Disc_CurrentPath()};
    // Must come before the dialogs: a validation run asks nothing, and extracted media make an
    // image unnecessary. In the latter case the empty choice is no failure yet, as hasGameData
    // decides later.
    if (options.validateOnly || Assets_HasExtractedMedia()) return {};
    const std::string named = options.isForLink ? DiscPath_ReadRemembered(DiscPath_Named) : "";
    if (!named.empty() && isUsable(named)) return {DiscSource::Saved, named};
    const std::string picked = askForImage(dialogs);
    return picked.empty() ? DiscChoice() : keepPicked(picked, dialogs);
}

static DiscSetup reportValidation(const DiscChoice& choice, const DiscDialogs& dialogs) {
    // Indexed by the value of DiscSource, so the texts must keep the order of that enum.
    static constexpr const char* Sources[] = {"", "explicit", "saved", "assets", "picked"};
    const bool isFound = choice.source != DiscSource::None;
    if (isFound) {
        dialogs.hasGameData();  // called only because it logs what is missing
        NativeLog_Print("[VEK Native] disc validation passed (%s): %s\n", Sources[static_cast<int>(choice.source)], choice.path.c_str());
    } else {
        if (Disc_LastMessage().empty()) NativeLog_PrintError("[VEK Native] no .bin image lies in %s\n", Assets_GetDir().c_str());
        NativeLog_Print("[VEK Native] disc validation failed\n");
    }
    if (isFound) DiscSurvey_ReportAll();
    return isFound ? DiscSetup::ValidationPassed : DiscSetup::ValidationFailed;
}

DiscSetup DiscSetup_ChooseImage(const DiscOptions& options, const DiscDialogs& dialogs, DiscChoice& choice) {
    ConfigIni_Load();
    choice = findImage(options, dialogs);
    // Returns before anything is saved, so a validation run leaves the remembered paths as they
    // are.
    if (options.validateOnly) return reportValidation(choice, dialogs);
    if (!dialogs.hasGameData()) return DiscSetup::NoGameData;
    if (choice.remember) DiscPath_Save(choice.path);
    // An explicit image is stored under its own entry, which findImage reads only for a start by a
    // room link; the ordinary remembered path stays untouched. The comparison avoids saving an
    // unchanged path again.
    if (choice.source == DiscSource::Explicit && DiscPath_ReadRemembered(DiscPath_Named) != choice.path) DiscPath_Save(choice.path, DiscPath_Named);
    return DiscSetup::Continue;
}
