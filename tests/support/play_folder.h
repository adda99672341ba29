// The real program in a folder of its own, as a player has it: for end-to-end tests. Nothing of this user's own is read or changed.
#pragma once
#include "tests/support/places.h"
#include <functional>
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <vector>

struct ProgramEnd {
    int status;  // -1 when it crashed or took too long
    std::string out, err;
    bool said(const std::string& text) const { return out.find(text) != out.npos; }
    int loads(const std::string& level) const;  // how often this level's files were read
    bool complained(const std::string& text) const { return err.find(text) != err.npos; }
};

class PlayFolder {
public:
    PlayFolder();
    ~PlayFolder();

    void stage(const nlohmann::json& stage) const;  // from now on it runs on this stage: tests/staged/main.cpp

    std::string operator/(const std::string& name) const { return (m_path / name).string(); }
    std::string program() const { return *this / "vek"; }
    // Runs without a window and without sound. The variables ("NAME=text") come on top of that.
    ProgramEnd run(const std::vector<std::string>& arguments, const std::vector<std::string>& variables = {}) const;
    ProgramEnd play(std::vector<std::string> variables, std::string disc = {}) const;  // the test disc, without the opening, fast, at 30 frames a second
    // The same, but once it is time the program is killed, as by a power cut.
    void playUntil(const std::function<bool()>& isTime, std::vector<std::string> variables) const;
    ProgramEnd runCommand(const std::vector<std::string>& command, const std::vector<std::string>& variables = {}) const;  // any program, the same way
    void addProgram(const std::string& name, const std::string& script) const;                                             // in place of one of the desktop's
    std::string read(const std::string& name) const;

private:
    std::filesystem::path m_path;  // beside the built program, so that a link will do for it
};
