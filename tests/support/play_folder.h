// Runs the real program in a separate folder, for end-to-end tests.
#pragma once
#include "tests/support/places.h"
#include <functional>
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <vector>

struct ProgramEnd {
    int status;  // -1: ended by a signal or a time-out, or not started
    std::string out, err;
    bool said(const std::string& text) const { return out.find(text) != out.npos; }
    int loads(const std::string& level) const;  // how often the program has begun to load the level
    bool complained(const std::string& text) const { return err.find(text) != err.npos; }
};

class PlayFolder {
public:
    PlayFolder();
    ~PlayFolder();

    // Simulates surroundings such as gamepads or servers; tests/staged/main.cpp has the format.
    void stage(const nlohmann::json& stage) const;

    std::string operator/(const std::string& name) const { return (m_path / name).string(); }
    std::string program() const { return *this / "vek"; }
    // `variables` ("NAME=text") are added to the environment.
    ProgramEnd run(const std::vector<std::string>& arguments, const std::vector<std::string>& variables = {}) const;
    // Plays `disc`, or the test disc if `disc` is empty, at full speed. If config.ini is missing, writes one that skips the intro and turns 60 frames a second
    // off.
    ProgramEnd play(std::vector<std::string> variables, std::string disc = {}) const;
    // Kills the program when `isTime` returns true.
    void playUntil(const std::function<bool()>& isTime, std::vector<std::string> variables) const;
    ProgramEnd runCommand(const std::vector<std::string>& command, const std::vector<std::string>& variables = {}) const;  // like `run`, but for any program
    void addProgram(const std::string& name, const std::string& script) const;  // replaces the system's command `name` by this shell script
    std::string read(const std::string& name) const;

private:
    std::filesystem::path m_path;  // next to the built program, because hard links need the same file system
};
