// Checks of data from outside. A broken rule throws a Refusal with a sentence about the rule. Refusal_Catch turns the exception into a default value.
#pragma once
#include <stdexcept>
#include <string>

struct Refusal : std::runtime_error {
    using std::runtime_error::runtime_error;
};
inline void Refuse_If(bool failed, const char* sentence) {
    if (failed) throw Refusal(sentence);
}

// Returns the work's result, or a default value if the work throws a std::exception. error: gets the exception's text, or "" without an exception; may be null.
template <class Work> auto Refusal_Catch(std::string* error, Work work) -> decltype(work()) {
    if (error) error->clear();
    try {
        return work();
    } catch (const std::exception& failure) {
        if (error) *error = failure.what();
    }
    return {};
}
