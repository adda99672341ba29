// Parses the terms of the seed's logic. A term is true, false, or an array that begins with the name of its kind.
#pragma once
#include "ap/contract/plan_json.h"
#include "ap/contract/win_logic.h"

class TermParser {
public:
    explicit TermParser(WinLogic& logic) : m_logic(logic) {}
    i32 parse(const Json& term, int depth = 0);  // returns the term's index in `WinLogic::terms`; a broken rule throws a Refusal

private:
    using Reader = i32 (TermParser::*)(const Json& term, const std::string& tag, int depth);
    struct Form {
        std::string_view tag;
        std::size_t fewest, most;  // number of operands
        Reader reader;
    };
    static const Form Forms[];

    i32 add(LogicTerm::Kind kind, i32 a = 0, i32 b = 0, i32 c = 0);
    i32 parseGroup(const Json& term, const std::string& tag, int depth);
    i32 parseRequirement(const Json& term, const std::string& tag, int depth);
    i32 parseCount(const Json& term, const std::string& tag, int depth);
    i32 parseItems(const Json& term, const std::string& tag, int depth);
    i32 parseCapability(const Json& term, const std::string& tag, int depth);
    i32 parseReference(const Json& term, const std::string& tag, int depth);

    WinLogic& m_logic;
};
