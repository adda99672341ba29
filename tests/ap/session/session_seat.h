// Players of the scripted server's room. Each has a separate session, as if in a separate program; `play` makes one of them current for one call.
#pragma once
#include "ap/session/seed_plan.h"
#include "ap/session/session.h"
#include "tests/ap/session/scripted_server.h"
#include "tests/support/wait.h"
#include "tests/support/work_folder.h"
#include <gtest/gtest.h>

// Replaces the code that reads and checks seeds: accepts every seed, unless a test changes that.
struct TestPlan {
    SeedRules rules;
    bool isActive = true, isBound = true;
    std::string rejection;  // if not empty, every seed is refused for this reason
    std::string refusal;    // why the current seed was refused; empty: accepted
};
extern TestPlan g_testPlan;

class Seat {
public:
    Seat();
    template <class F> auto play(F turn) {
        const Turn now(m_session);
        return turn();
    }
    void join(const std::string& address, const std::string& slotName, const std::string& password = "");
    ApSession& session() { return m_session; }  // not for use inside `play`, where this session is in `g_session`

private:
    struct Turn {
        ApSession& session;
        explicit Turn(ApSession& s) : session(s) { std::swap(g_session, session); }
        ~Turn() { std::swap(g_session, session); }
    };
    ApSession m_session;
};

class SessionRoom : public testing::Test {
protected:
    WorkFolder folder;  // the game's folder; all seats share its log and its files
    ScriptedRoom room;
    std::vector<Seat*> seats;  // `until` polls the sessions of these seats; `joined` adds its seat
    SeedPlan realPlan = g_seedPlan;

    SessionRoom();
    ~SessionRoom();
    template <class Done> bool until(Done done) {
        return Wait_Until([&] {
            for (Seat* seat : seats) seat->play(ApSession_Poll);
            return done();
        });
    }
    bool joined(Seat& seat, const ScriptedServer& server, const std::string& slotName);
    bool isChecked(i64 location);  // true: the room has this check of the first slot
    std::string log() const { return WorkFolder::read("vek-ap.log"); }
};
