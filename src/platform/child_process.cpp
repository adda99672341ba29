/*
 * Runs a child process through SDL, with pipes to its standard input and output. Starting first
 * ends any earlier child, then keeps the new process and its two streams in State. Text to be
 * written is queued in unsent, and both reading and writing push it on as far as the pipe accepts
 * it, so a caller has to go on calling one of them until the child has everything. Destroying the
 * object kills a child that still runs.
 */
#include "platform/child_process.h"
#include "platform/plat.h"

#include <SDL3/SDL_error.h>
#include <SDL3/SDL_process.h>
#include <csignal>

struct ChildProcess::State {
    SDL_Process* process = nullptr;
    SDL_IOStream* output = nullptr;
    SDL_IOStream* input = nullptr;
    std::string unsent;  // text that the child's standard input has not accepted yet
    std::optional<int> exitCode;

    bool sendMore() {
        while (!unsent.empty()) {
            const std::size_t count = SDL_WriteIO(input, unsent.data(), unsent.size());
            // The pipe may take only a part: if 4 of 10 bytes are accepted, the other 6 stay at
            // the front for the next round.
            unsent.erase(0, count);
            // A full pipe is no failure: the rest waits in unsent and the result is true. Any
            // other status means that the text can't be delivered.
            if (count == 0) return SDL_GetIOStatus(input) == SDL_IO_STATUS_NOT_READY;
        }
        return true;
    }
};

ChildProcess::ChildProcess() : m_state(std::make_unique<State>()) {}
ChildProcess::~ChildProcess() { kill(); }
bool ChildProcess::started() const { return m_state->process; }

static SDL_Environment* environmentOf(const ChildCommand& command) {
    SDL_Environment* environment = SDL_CreateEnvironment(true);
    for (const auto& [name, value] : command.environment) SDL_SetEnvironmentVariable(environment, name.c_str(), value.c_str(), true);
    // Removal comes last, so a name that is in both lists ends up absent.
    for (const std::string& name : command.withoutVariables) SDL_UnsetEnvironmentVariable(environment, name.c_str());
    return environment;
}

// Starts a child that Ctrl+C and a closed terminal don't end, since this program ends its children itself. The child inherits the blocked signals.
static SDL_Process* createDeafToTerminal(SDL_PropertiesID options) {
    sigset_t ofTerminal, before;
    sigemptyset(&ofTerminal);
    sigaddset(&ofTerminal, SIGINT);
    sigaddset(&ofTerminal, SIGHUP);
    pthread_sigmask(SIG_BLOCK, &ofTerminal, &before);
    SDL_Process* const process = SDL_CreateProcessWithProperties(options);
    // Puts back the earlier mask instead of unblocking both signals, so one that the caller had
    // blocked stays blocked.
    pthread_sigmask(SIG_SETMASK, &before, nullptr);
    return process;
}

static SDL_Process* createProcess(const ChildCommand& command, SDL_IOStream* errorLog) {
    std::vector<const char*> arguments;
    for (const std::string& argument : command.arguments) arguments.push_back(argument.c_str());
    // The list has no length, so its end is marked by a null pointer. The other pointers lead into
    // the command's strings, which must outlive the call that creates the process.
    arguments.push_back(nullptr);
    SDL_Environment* environment = environmentOf(command);

    const SDL_PropertiesID options = SDL_CreateProperties();
    SDL_SetPointerProperty(options, SDL_PROP_PROCESS_CREATE_ARGS_POINTER, arguments.data());
    SDL_SetPointerProperty(options, SDL_PROP_PROCESS_CREATE_ENVIRONMENT_POINTER, environment);
    SDL_SetNumberProperty(options, SDL_PROP_PROCESS_CREATE_STDIN_NUMBER, SDL_PROCESS_STDIO_APP);
    SDL_SetNumberProperty(options, SDL_PROP_PROCESS_CREATE_STDOUT_NUMBER, SDL_PROCESS_STDIO_APP);
    SDL_SetNumberProperty(options, SDL_PROP_PROCESS_CREATE_STDERR_NUMBER, errorLog ? SDL_PROCESS_STDIO_REDIRECT : SDL_PROCESS_STDIO_NULL);
    SDL_SetPointerProperty(options, SDL_PROP_PROCESS_CREATE_STDERR_POINTER, errorLog);
    SDL_Process* process = createDeafToTerminal(options);
    SDL_DestroyProperties(options);
    SDL_DestroyEnvironment(environment);
    return process;
}

bool ChildProcess::start(const ChildCommand& command, std::string& error) {
    kill();
    std::signal(SIGPIPE, SIG_IGN);  // writing to a child that has ended must fail, not end this program
    // empties the file, or replaces a link that somebody else has put there
    std::FILE* const emptied = command.errorLog.empty() ? nullptr : Plat_Open(command.errorLog, "w");
    // Appending puts each write at the file's current end, even after the file has been shortened.
    // If the log can't be opened, the child still starts, with its error output discarded.
    SDL_IOStream* errorLog = emptied ? SDL_IOFromFile(command.errorLog.c_str(), "ab") : nullptr;
    if (emptied) std::fclose(emptied);
    State& state = *m_state;
    state.process = createProcess(command, errorLog);
    // Fetched before the log is closed, since another SDL call could replace the message.
    if (!state.process) error = SDL_GetError();
    if (errorLog) SDL_CloseIO(errorLog);
    if (!state.process) return false;
    state.input = SDL_GetProcessInput(state.process);
    state.output = SDL_GetProcessOutput(state.process);
    return true;
}

std::size_t ChildProcess::read(void* to, std::size_t size) {
    if (!started()) return 0;
    // A child that still waits for the rest of its input might otherwise never answer.
    m_state->sendMore();
    // Doesn't wait for data: 0 can mean that nothing has come yet as well as that the output has
    // ended.
    return SDL_ReadIO(m_state->output, to, size);
}

bool ChildProcess::write(std::string_view text) {
    if (!started()) return false;
    m_state->unsent += text;
    return m_state->sendMore();
}

std::optional<int> ChildProcess::exitCode() {
    State& state = *m_state;
    int code;
    // Asks without waiting. The code is kept, so a child that has ended is not asked about again.
    if (started() && !state.exitCode && SDL_WaitProcess(state.process, false, &code)) state.exitCode = code;
    return state.exitCode;
}

void ChildProcess::kill() {
    State& state = *m_state;
    if (started() && !exitCode()) {
        SDL_KillProcess(state.process, true);
        // Waits for the killed child so that it doesn't remain as a zombie.
        SDL_WaitProcess(state.process, true, nullptr);
    }
    if (started()) SDL_DestroyProcess(state.process);
    // Also forgets the exit code and unsent text, so the code must be asked for before killing or
    // starting again.
    state = {};
}
