// A check of data from outside throws the sentence of the broken rule. The public function around it catches that.
#pragma once
#include <stdexcept>
#include <string>

struct Refusal : std::runtime_error {
    using std::runtime_error::runtime_error;
};
inline void Refuse_If(bool failed, const char* sentence) {
    if (failed) throw Refusal(sentence);
}

// Returns the work's result, or a default value after any failure. error: gets the sentence; may be null.
template <class Work> auto Refusal_Catch(std::string* error, Work work) -> decltype(work()) {
    if (error) error->clear();
    try {
        return work();
    } catch (const std::exception& failure) {
        if (error) *error = failure.what();
    }
    return {};
}
