// Players of the scripted server's room, each with a session of its own as in a program of its own: whoever has the turn is the running program.
#pragma once
#include "ap/session/seed_plan.h"
#include "ap/session/session.h"
#include "tests/ap/session/scripted_server.h"
#include "tests/support/wait.h"
#include "tests/support/work_folder.h"
#include <gtest/gtest.h>

// In place of the seed plan: accepts every room and remembers nothing, unless a test says otherwise.
struct TestPlan {
    SeedRules rules;
    bool isActive = true, isBound = true;
    std::string rejection;  // told by the reader
    std::string refusal;    // what was told last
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
    ApSession& session() { return m_session; }  // while it has not the turn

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
    WorkFolder folder;  // of all seats; markers lie in it
    ScriptedRoom room;
    std::vector<Seat*> seats;  // all that are polled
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
    bool isChecked(i64 location);  // by the room
    std::string log() const { return WorkFolder::read("vek-ap.log"); }
};
