// The connection to the chat program Discord.
#pragma once
#include "platform/local_socket.h"
#include "presence/rich_presence.h"

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <memory>
#include <mutex>

struct JobThread;

class PresenceClient {
public:
    using Milliseconds = std::chrono::milliseconds;
    struct Timing {
        Milliseconds firstRetry{15000}, laterRetry{30000};
        Milliseconds updateInterval{15000};  // shortest time between two activities on one connection
        Milliseconds poll{1000};             // usual time from one look for Discord's answers to the next
    };

    explicit PresenceClient(const Timing& timing) : m_timing(timing) {}
    PresenceClient() : PresenceClient(Timing()) {}
    ~PresenceClient();

    void configure(bool isEnabled, const std::string& applicationId);
    void setActivity(const RichPresenceActivity& activity);
    RichPresenceStatus status() const { return m_status; }
    u32 lastError(std::string& message) const;
    void stop(Milliseconds timeout);

private:
    using Clock = std::chrono::steady_clock;
    using Lock = std::unique_lock<std::mutex>;
    struct Connection {  // only used by the client's own thread
        LocalSocket socket;
        bool isOpen = false;
        std::string applicationId;  // id with which the connection was opened
        Clock::time_point retryAt{};
        u32 failures = 0;
        u32 sentRevision = 0;  // `m_revision` of the last sent activity; 0: none
        Clock::time_point sentAt{};
        u32 commands = 0;
        bool wasRefused = false;
    };

    bool isWanted() const { return m_isEnabled && !m_applicationId.empty(); }
    void run();
    void step(Lock& lock);
    void connect(Lock& lock);
    RichPresenceStatus shakeHands(const std::string& applicationId);
    void disconnect(Lock& lock);  // also removes the activity that friends see
    void lose();                  // the next attempt follows after `firstRetry`
    bool isSendDue() const;
    void send(Lock& lock);
    bool readAnswers();  // also answers Discord's pings; false: the connection is broken
    void noteRefusal(const std::string& text);

    const Timing m_timing;
    mutable std::mutex m_lock;  // guards the members from m_thread to m_firstRefusal
    std::condition_variable m_wake, m_exit;
    std::shared_ptr<JobThread> m_thread;
    bool m_isEnabled = false, m_isStopping = false, m_hasEnded = false;
    std::string m_applicationId;
    RichPresenceActivity m_activity;
    u32 m_revision = 0;  // number of `m_activity`; 0: none was set yet
    u32 m_refusals = 0;
    std::string m_firstRefusal;
    std::atomic<RichPresenceStatus> m_status = RichPresenceStatus::Off;
    Connection m_connection;
};
