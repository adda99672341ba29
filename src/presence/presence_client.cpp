/*
 * Keeps the connection to Discord on a thread of its own, so that the game doesn't wait for the
 * socket while it plays. The game's calls store the wanted settings and activity under `m_lock`
 * and wake the thread; `run` repeats `step`, which compares them with `m_connection` and connects,
 * sends, reads or disconnects. Activities aren't queued: a revision number tells whether the
 * newest one was sent, and those replaced in between are skipped. The functions at the end pass
 * calls on to one shared client, created by the first `RichPresence_Configure` that is enabled and
 * has an ID.
 */
#include "presence/presence_client.h"

#include "core/job.h"
#include "platform/plat.h"
#include "presence/presence_frames.h"

#include <algorithm>

using Milliseconds = PresenceClient::Milliseconds;

static constexpr int GoodbyeWaitMs = 300, HandshakeWaitMs = 3000, AnswerWaitMs = 1000;

// ---- for the game's thread

PresenceClient::~PresenceClient() {
    // The thread uses this object's members, so it must have ended before they are destroyed,
    // however long that takes.
    stop(Milliseconds(0));
    if (m_thread) m_thread->wait();
}

// The thread starts when it is first wanted and then stays; switching off only lets it wait in
// `step`. Unchanged values return early, so frequent calls don't wake it.
void PresenceClient::configure(bool isEnabled, const std::string& applicationId) {
    const Lock lock(m_lock);
    if (isEnabled == m_isEnabled && applicationId == m_applicationId) return;
    m_isEnabled = isEnabled;
    m_applicationId = applicationId;
    if (isWanted() && !m_thread && !m_isStopping) m_thread = Job_Run([this] { run(); });
    m_wake.notify_one();
}

void PresenceClient::setActivity(const RichPresenceActivity& activity) {
    const Lock lock(m_lock);
    // The first activity counts even if it equals the empty `m_activity`.
    if (m_revision && activity == m_activity) return;
    m_activity = activity;
    m_revision += m_revision + 1 ? 1 : 2;  // 0 means no activity, so an overflow skips 0
    m_wake.notify_one();
}

u32 PresenceClient::lastError(std::string& message) const {
    const Lock lock(m_lock);
    message = m_firstRefusal;
    return m_refusals;
}

// Final, as nothing resets `m_isStopping` and `configure` then starts no thread. After the timeout
// the thread may still be running.
void PresenceClient::stop(Milliseconds timeout) {
    Lock lock(m_lock);
    m_isStopping = true;
    m_wake.notify_one();
    if (m_thread) m_exit.wait_for(lock, timeout, [this] { return m_hasEnded; });
}

// ---- from `run` to `noteRefusal`: the client's thread, which holds the lock except while it sends, receives or waits

void PresenceClient::run() {
    Lock lock(m_lock);
    while (!m_isStopping && !Job_IsStopped()) step(lock);
    // Comes before `m_hasEnded`, so that `stop` waits for the attempt to remove the activity too.
    disconnect(lock);
    m_hasEnded = true;
    m_exit.notify_all();
}

// Takes one action and returns, so that `run` looks at the stop flag again and the next decision
// uses the current settings. A changed ID first closes the connection; the next step opens one
// with the new ID.
void PresenceClient::step(Lock& lock) {
    Connection& c = m_connection;
    if (c.isOpen && (!isWanted() || m_applicationId != c.applicationId)) return disconnect(lock);
    if (!isWanted()) {
        m_status = RichPresenceStatus::Off;
        c.failures = 0;
        m_wake.wait(lock);
    } else if (!c.isOpen) {
        // A new activity also wakes the thread, so the time is compared again instead of
        // connecting after each wake-up.
        if (c.failures && Clock::now() < c.retryAt)
            m_wake.wait_until(lock, c.retryAt);
        else
            connect(lock);
    } else if (isSendDue()) {
        send(lock);
    } else {
        // `noteRefusal` takes `m_lock` itself, so holding it here would block the thread for good.
        lock.unlock();
        const bool isAlive = readAnswers();
        lock.lock();
        if (!isAlive) return lose();
        // If the last activity went out 14.6 s ago and a new one is waiting, 400 ms are left, and
        // the wait is that instead of the full second of `poll`.
        const auto untilSend = std::chrono::duration_cast<Milliseconds>(c.sentAt + m_timing.updateInterval - Clock::now());
        const bool waitsToSend = m_revision && m_revision != c.sentRevision;
        // A stop or a new activity may have come while the lock was free; its wake-up is gone, so
        // both are checked before waiting.
        if (!m_isStopping && !isSendDue()) m_wake.wait_for(lock, waitsToSend ? std::min(m_timing.poll, untilSend) : m_timing.poll);
    }
}

void PresenceClient::connect(Lock& lock) {
    Connection& c = m_connection;
    // A copy, because `configure` may change the ID during the handshake; `step` then notices the
    // difference.
    const std::string applicationId = m_applicationId;
    lock.unlock();
    const RichPresenceStatus result = shakeHands(applicationId);
    lock.lock();
    c.isOpen = result == RichPresenceStatus::Connected;
    c.applicationId = applicationId;
    // Makes the current activity due at once, since a new connection knows none.
    c.sentRevision = 0;
    c.wasRefused = false;
    c.failures = c.isOpen ? 0 : c.failures + 1;
    // The first failure waits 15 s, the second and later ones 30 s with the default timing.
    c.retryAt = Clock::now() + (c.failures > 1 ? m_timing.laterRetry : m_timing.firstRetry);
    m_status = result;
}

RichPresenceStatus PresenceClient::shakeHands(const std::string& applicationId) {
    constexpr int Places = 10;  // sockets to try: each running copy of Discord has its own
    LocalSocket& socket = m_connection.socket;
    int place = 0;
    while (place < Places && !socket.open("discord-ipc-" + std::to_string(place))) ++place;
    if (place == Places || !RichPresence_WriteFrame(socket, PresenceOpcode::Handshake, RichPresence_BuildHandshake(applicationId)))
        return RichPresenceStatus::NotFound;
    const auto end = Clock::now() + Milliseconds(HandshakeWaitMs);
    PresenceFrame frame;
    while (true) {
        // All frames share one deadline, so other messages before "READY" don't prolong the wait.
        // With 0 left, data that has already arrived is still read.
        const i64 left = std::max<i64>(std::chrono::duration_cast<Milliseconds>(end - Clock::now()).count(), 0);
        const PresenceRead read = RichPresence_ReadFrame(socket, int(left), frame);
        const bool isClose = read == PresenceRead::Frame && frame.opcode == PresenceOpcode::Close;
        if (read != PresenceRead::Frame || isClose) {
            socket.close();
            return isClose ? RichPresenceStatus::Refused : RichPresenceStatus::NotFound;
        }
        if (frame.opcode == PresenceOpcode::Ping) RichPresence_WriteFrame(socket, PresenceOpcode::Pong, frame.text);
        if (RichPresence_ParseEvent(frame.text).name == "READY") return RichPresenceStatus::Connected;
    }
}

void PresenceClient::disconnect(Lock& lock) {
    Connection& c = m_connection;
    if (c.isOpen) {
        lock.unlock();
        PresenceFrame ignored;
        // A null activity removes the shown one. The wait for an answer ends after 300 ms at the
        // latest if none begins, and its content doesn't matter.
        if (RichPresence_WriteFrame(c.socket, PresenceOpcode::Frame, RichPresence_BuildSetActivity(nullptr, Plat_ProcessId(), ++c.commands)))
            RichPresence_ReadFrame(c.socket, GoodbyeWaitMs, ignored);
        c.socket.close();
        lock.lock();
    }
    c.isOpen = false;
    c.failures = 0;
    m_status = RichPresenceStatus::Off;
}

void PresenceClient::lose() {
    Connection& c = m_connection;
    c.socket.close();
    c.isOpen = false;
    // Counts as the first failure, so if the next attempt fails too, the longer pause applies.
    c.failures = 1;
    c.retryAt = Clock::now() + m_timing.firstRetry;
    m_status = RichPresenceStatus::NotFound;
}

bool PresenceClient::isSendDue() const {
    const Connection& c = m_connection;
    if (!m_revision || m_revision == c.sentRevision) return false;
    // The first activity on a connection goes out at once; only later ones keep the interval.
    return !c.sentRevision || Clock::now() - c.sentAt >= m_timing.updateInterval;
}

void PresenceClient::send(Lock& lock) {
    Connection& c = m_connection;
    const RichPresenceActivity activity = m_activity;
    const u32 revision = m_revision;
    lock.unlock();
    const bool isSent = RichPresence_WriteFrame(c.socket, PresenceOpcode::Frame, RichPresence_BuildSetActivity(&activity, Plat_ProcessId(), ++c.commands));
    lock.lock();
    if (!isSent) return lose();
    // The copied number, not `m_revision`: an activity set during the write has a higher one and
    // so stays due.
    c.sentRevision = revision;
    c.sentAt = Clock::now();
}

// Stops after 16 frames, so that a stream of messages can't keep the thread from sending or
// stopping.
bool PresenceClient::readAnswers() {
    constexpr int MostAtOnce = 16;
    LocalSocket& socket = m_connection.socket;
    PresenceFrame frame;
    for (int i = 0; i < MostAtOnce; ++i) {
        const i64 waiting = socket.waiting();
        if (waiting <= 0) return waiting == 0;
        const PresenceRead read = RichPresence_ReadFrame(socket, AnswerWaitMs, frame);
        if (read != PresenceRead::Frame) return read == PresenceRead::Nothing;
        if (frame.opcode == PresenceOpcode::Close) return false;
        if (frame.opcode == PresenceOpcode::Ping && !RichPresence_WriteFrame(socket, PresenceOpcode::Pong, frame.text)) return false;
        if (frame.opcode == PresenceOpcode::Frame) noteRefusal(frame.text);
    }
    return true;
}

void PresenceClient::noteRefusal(const std::string& text) {
    const PresenceEvent event = RichPresence_ParseEvent(text);
    if (event.name != "ERROR") return;
    const Lock lock(m_lock);
    ++m_refusals;
    // Keeps the first reason of each connection, while `m_refusals` counts on.
    if (!m_connection.wasRefused) m_firstRefusal = event.message;
    m_connection.wasRefused = true;
}

static PresenceClient* s_client;  // never destroyed: its thread may still run when the program ends

void RichPresence_Configure(bool isEnabled, const std::string& applicationId) {
    if (!s_client && (!isEnabled || applicationId.empty())) return;
    if (!s_client) s_client = new PresenceClient;
    s_client->configure(isEnabled, applicationId);
}

void RichPresence_SetActivity(const RichPresenceActivity& activity) {
    constexpr std::size_t Longest = 128;
    if (s_client) s_client->setActivity({activity.details.substr(0, Longest), activity.state.substr(0, Longest), activity.start});
}

RichPresenceStatus RichPresence_GetStatus() { return s_client ? s_client->status() : RichPresenceStatus::Off; }

u32 RichPresence_GetLastError(std::string& message) {
    message.clear();
    return s_client ? s_client->lastError(message) : 0;
}

void RichPresence_Stop(int timeoutMs) {
    if (s_client) s_client->stop(Milliseconds(timeoutMs));
}
