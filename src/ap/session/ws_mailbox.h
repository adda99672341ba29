// Events of a WebSocket connection that wait for the game's thread.
#pragma once
#include "ap/session/ws.h"
#include <atomic>
#include <chrono>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <websocketpp/frame.hpp>

namespace wslink {

// Bytes of received messages that may wait for the game; beyond this limit reading pauses. The limit is low, since a parsed message may need forty times as
// much memory.
inline constexpr std::size_t MostUnhandled = 1 << 20;
inline constexpr std::size_t MostUnsent = 8 << 20;  // bytes that may wait to be sent; if there are more, the next message ends the connection

enum class EventKind { Opened, Closed, Message, Error };
struct Event {
    EventKind kind = EventKind::Closed;
    std::string text;
    WS::Task message;
    std::size_t bytes = 0;
};

class Link {
public:
    WS::Notice onOpen, onClose;
    WS::Reader onMessage;
    WS::TextNotice onError;
    std::atomic<bool> open{false};
    std::atomic<LineEnd> howItEnded{LineEnd::Lost};
    std::atomic<bool> dropped{false};  // true: the WS was destroyed, so nobody takes events any more
    std::atomic<bool> isAnswered{false};
    // true: poll() must still wait for the server's answer (see Times::answer), because the connection is new or something was sent. Only the game's thread
    // uses this flag
    bool isAnswerDue = true;

    virtual ~Link() = default;
    virtual void lookUp() = 0;
    // Call the next four functions only on the connections' thread.
    virtual void send(std::string text, websocketpp::frame::opcode::value kind) = 0;
    virtual void leave() = 0;
    virtual void goOn() = 0;
    virtual void askForAnswer() = 0;

    void tell(EventKind kind, std::string text = {}) { add({kind, std::move(text), nullptr, sizeof(Event)}); }
    bool tellMessage(const std::string& text) {  // parses a message and stores it for the game; false: the mailbox is full, so reading must pause
        return dropped || !onMessage || add({EventKind::Message, {}, onMessage(text), sizeof(Event) + text.size()});
    }
    bool add(Event event) {
        if (dropped) return true;
        const std::lock_guard<std::mutex> lock(m_lock);
        m_bytes += event.bytes;
        m_events.push_back(std::move(event));
        m_waiting.store(m_events.size(), std::memory_order_release);
        m_isFull = m_isFull || m_bytes > MostUnhandled;
        m_changed.notify_all();
        return !m_isFull;
    }

    std::size_t waiting() const { return m_waiting.load(std::memory_order_acquire); }

    Event& first() {  // the oldest event; there must be one. The reference stays valid while events are added
        const std::lock_guard<std::mutex> lock(m_lock);
        return m_events.front();
    }

    Event take() {
        const std::lock_guard<std::mutex> lock(m_lock);
        Event event = std::move(m_events.front());
        m_events.pop_front();
        m_bytes -= event.bytes;
        m_waiting.store(m_events.size(), std::memory_order_release);
        return event;
    }

    bool hasRoomAgain() {  // true once after the mailbox was full and is half empty again
        const std::lock_guard<std::mutex> lock(m_lock);
        if (!m_isFull || m_bytes > MostUnhandled / 2) return false;
        m_isFull = false;
        return true;
    }

    template <class F> void await(F isThere) {
        std::unique_lock<std::mutex> lock(m_lock);
        m_changed.wait_for(lock, std::chrono::milliseconds(g_times.answer), isThere);
    }
    void answered() {
        const std::lock_guard<std::mutex> lock(m_lock);
        isAnswered = true;
        m_changed.notify_all();
    }

    // runs the callback for this event; false: the game hasn't finished handling the message, so the event must be delivered again
    bool deliver(const Event& event) const {
        switch (event.kind) {
        case EventKind::Opened: call(onOpen); break;
        case EventKind::Closed: call(onClose); break;
        case EventKind::Message: return event.message();
        case EventKind::Error: call(onError, event.text); break;
        }
        return true;
    }

private:
    std::mutex m_lock;
    std::deque<Event> m_events;
    std::atomic<std::size_t> m_waiting{0};
    std::size_t m_bytes = 0;
    bool m_isFull = false;
    std::condition_variable m_changed;

    template <class F, class... A> static void call(const F& callback, const A&... arguments) {
        if (callback) callback(arguments...);
    }
};

}  // namespace wslink
