// Runs the real program in a separate folder, as a player would, for end-to-end tests. The user's own files are neither read nor changed.
#pragma once
#include "tests/support/places.h"
#include <functional>
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <vector>

struct ProgramEnd {
    int status;  // -1 after a crash or a time-out
    std::string out, err;
    bool said(const std::string& text) const { return out.find(text) != out.npos; }
    int loads(const std::string& level) const;  // how often the program has begun to load the level
    bool complained(const std::string& text) const { return err.find(text) != err.npos; }
};

class PlayFolder {
public:
    PlayFolder();
    ~PlayFolder();

    // from now on the program has simulated surroundings, such as gamepads or servers; tests/staged/main.cpp describes the JSON
    void stage(const nlohmann::json& stage) const;

    std::string operator/(const std::string& name) const { return (m_path / name).string(); }
    std::string program() const { return *this / "vek"; }
    // Runs the program without window and sound. `variables` ("NAME=text") are added to the environment.
    ProgramEnd run(const std::vector<std::string>& arguments, const std::vector<std::string>& variables = {}) const;
    // Plays at full speed. Without a `disc` the test disc is used. If the folder has no config.ini, it gets one that skips the intro and turns 60 frames a
    // second off.
    ProgramEnd play(std::vector<std::string> variables, std::string disc = {}) const;
    // Plays the test disc at full speed, and kills the program when `isTime` returns true.
    void playUntil(const std::function<bool()>& isTime, std::vector<std::string> variables) const;
    ProgramEnd runCommand(const std::vector<std::string>& command, const std::vector<std::string>& variables = {}) const;  // like `run`, but for any program
    void addProgram(const std::string& name, const std::string& script) const;  // the program runs this shell script in place of the system's command `name`
    std::string read(const std::string& name) const;

private:
    std::filesystem::path m_path;  // next to the built program, because hard links only work within one file system
};
