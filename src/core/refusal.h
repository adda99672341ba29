// A check on what comes from outside throws the sentence of the rule that failed; the public function around it catches it at its edge.
#pragma once
#include <stdexcept>
#include <string>

struct Refusal : std::runtime_error {
    using std::runtime_error::runtime_error;
};
inline void Refuse_If(bool failed, const char* sentence) {
    if (failed) throw Refusal(sentence);
}

// What the work returns; after any failure a default value, and the sentence for the caller who wants one.
template <class Work> auto Refusal_Catch(std::string* error, Work work) -> decltype(work()) {
    if (error) error->clear();
    try {
        return work();
    } catch (const std::exception& failure) {
        if (error) *error = failure.what();
    }
    return {};
}
