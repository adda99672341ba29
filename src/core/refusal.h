// Checks of data from outside, which throw a sentence about the broken rule.
#pragma once
#include <stdexcept>
#include <string>

struct Refusal : std::runtime_error {
    using std::runtime_error::runtime_error;
};
inline void Refuse_If(bool failed, const char* sentence) {
    if (failed) throw Refusal(sentence);
}

// Returns a default value if the work throws. `error` gets the exception's text and may be null.
template <class Work> auto Refusal_Catch(std::string* error, Work work) -> decltype(work()) {
    if (error) error->clear();
    try {
        return work();
    } catch (const std::exception& failure) {
        if (error) *error = failure.what();
    }
    return {};
}
