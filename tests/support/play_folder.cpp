/*
 * Gives each test its own folder with a hard link to the built program, and runs the program there
 * through the shell. `play` and `run` lead to `runCommand`, which builds a single command line
 * with an almost empty environment, waits for the end and reads the output back from files.
 * `playUntil` does the same on a second thread, so that the calling thread can watch for the
 * moment to kill the program. Files that a run needs, such as the stage or added commands, must be
 * written before it starts.
 */
#include "tests/support/play_folder.h"
#include "tests/support/test_disc.h"

#include <atomic>
#include <chrono>
#include <csignal>
#include <cstdlib>
#include <fstream>
#include <future>
#include <iterator>
#include <nlohmann/json.hpp>
#include <stdexcept>
#include <sys/wait.h>

namespace fs = std::filesystem;

// Makes one word for the shell. Only the single quote needs care: it closes the quoted text, adds
// an escaped quote and opens the text again, so it's becomes 'it'\''s'.
static std::string quoted(const std::string& text) {
    std::string out = "'";
    for (const char c : text) out += c == '\'' ? std::string("'\\''") : std::string(1, c);
    return out + '\'';
}

// Returns an empty string if the file is missing, on which `playUntil` relies.
static std::string textOf(const fs::path& path) {
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

// The brackets belong to the search text, so level 1 isn't counted in a line about level 11.
int ProgramEnd::loads(const std::string& level) const {
    const std::string line = "(" + level + "), load step 0";
    int count = 0;
    for (std::size_t at = 0; (at = out.find(line, at)) != out.npos; ++at) ++count;
    return count;
}

PlayFolder::PlayFolder() {
    std::string name = Places_Program("play-XXXXXX").string();
    if (!mkdtemp(name.data())) throw std::runtime_error("no folder for the program in " + name);
    m_path = name;
    fs::create_hard_link(Places_Program("vek"), program());
    fs::create_directories(m_path / "home/bin");
    fs::create_directories(m_path / "assets");
}

// With an error code, `remove_all` reports a failure without an exception, which would end the
// test program if it left a destructor.
PlayFolder::~PlayFolder() {
    std::error_code ignored;
    fs::remove_all(m_path, ignored);
}

void PlayFolder::stage(const nlohmann::json& stage) const {
    std::ofstream(*this / "home/stage.json") << stage;
    // A hard link can't replace an existing file, so the old link has to go first.
    fs::remove(program());
    fs::create_hard_link(Places_Program("vek_staged"), program());
}

ProgramEnd PlayFolder::run(const std::vector<std::string>& arguments, const std::vector<std::string>& variables) const {
    std::vector<std::string> command = {program()};
    command.insert(command.end(), arguments.begin(), arguments.end());
    return runCommand(command, variables);
}

ProgramEnd PlayFolder::play(std::vector<std::string> variables, std::string disc) const {
    if (const std::string settings = *this / "config.ini"; !fs::exists(settings)) std::ofstream(settings) << "[Video & QoL]\nskip_intro=1\nfps60=0\n";
    variables.push_back("VEK_DEV_FAST=1");
    if (disc.empty()) disc = TestDisc_Image();
    return run({"--disc", disc}, variables);
}

void PlayFolder::playUntil(const std::function<bool()>& isTime, std::vector<std::string> variables) const {
    constexpr std::chrono::milliseconds Look{50};
    const std::string pid = *this / "home/pid";
    // A number left by an earlier run could by now belong to another process, which would then be
    // killed.
    fs::remove(pid);
    variables.emplace_back("VEK_DEV_FAST=1");
    // The shell writes its own process number and then becomes the program through `exec`, so the
    // number is the program's and not that of a parent shell. The lambda may use local variables
    // by reference, because `program` is destroyed before them and its destructor waits for the
    // thread.
    auto program = std::async(std::launch::async, [&] {
        return runCommand({"/bin/sh", "-c", "echo $$ > " + quoted(pid) + "; exec \"$0\" --disc \"$1\"", this->program(), TestDisc_Image()}, variables);
    });
    while (program.wait_for(Look) != std::future_status::ready && !isTime()) {}
    // Without a number in the file, `atoi` returns 0, and `kill` with 0 would hit the test's own
    // process group.
    if (const int running = std::atoi(textOf(pid).c_str()); running > 1 && program.wait_for(Look) != std::future_status::ready) kill(running, SIGKILL);
}

ProgramEnd PlayFolder::runCommand(const std::vector<std::string>& command, const std::vector<std::string>& variables) const {
    static std::atomic<int> count;  // numbers the files for the output, since several programs may run simultaneously
    const fs::path home = m_path / "home", said = home / ("said" + std::to_string(++count)), complained = said.string() + "-errors";
    std::string line = "cd / && env -i HOME=" + quoted(home) + " PATH=" + quoted((home / "bin").string() + ":/usr/bin:/bin") +
                       " XDG_RUNTIME_DIR=" + quoted(home) + " TMPDIR=" + quoted(home) + " VEK_STAGE=" + quoted(home / "stage.json") +
                       " SDL_VIDEO_DRIVER=offscreen SDL_AUDIO_DRIVER=dummy VEK_DEV_HIDDEN=1 LP_NUM_THREADS=2"
                       " ASAN_OPTIONS=detect_leaks=0";  // the leak check would take long
    // These come after the fixed variables, and `env` keeps the last value of a name, so a test
    // can override any of them.
    for (const std::string& variable : variables) line += ' ' + quoted(variable);
    line += " timeout 1200";  // seconds; on a busy computer, a normal run can take minutes
    for (const std::string& word : command) line += ' ' + quoted(word);
    line += " </dev/null >" + quoted(said) + " 2>" + quoted(complained);
    const int status = std::system(line.c_str());
    const int code = WIFEXITED(status) ? WEXITSTATUS(status) : -1;
    // `timeout` returns 124 when the time is up, 125 to 127 if the command couldn't be started,
    // and 128 plus the signal's number after a signal. SIGKILL, for example, gives 137, which
    // becomes -1.
    return {code >= 124 ? -1 : code, textOf(said), textOf(complained)};
}

// Works because `runCommand` puts home/bin in front of the system's folders in PATH.
void PlayFolder::addProgram(const std::string& name, const std::string& script) const {
    const fs::path added = m_path / "home/bin" / name;
    std::ofstream(added) << "#!/bin/sh\n" << script << '\n';
    fs::permissions(added, fs::perms::owner_all);
}

std::string PlayFolder::read(const std::string& name) const { return textOf(m_path / name); }
