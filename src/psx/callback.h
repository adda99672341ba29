// Fn<R(A...)>: a callback in a record of the game. Its 4 bytes mean the same in every process of one build. A callback is made from the name of a function, as
// in `thread->update = callback<turnCrystal>`. Records may come from strangers: a call reaches a function of the right kind, or ends the program. Only for the
// game's thread.
#pragma once
#include "core/types.h"

#include <cstdlib>
#include <type_traits>

template <auto function> struct Callback {};
template <auto function> inline constexpr Callback<function> callback{};

[[noreturn]] void Callback_Refuse(u32 raw);  // called for a damaged callback; reports its value and ends the program

// Kind separates callbacks that have the same parameters but different purposes: Fn<void(Thread*), struct ThreadEnd>.
template <class Signature, class Kind = Signature> struct Fn;
template <class R, class... A, class Kind> struct Fn<R(A...), Kind> {
    using Function = R(A...);
    u32 raw;  // 0: no function; else First + index in `s_list`

    Fn() = default;
    constexpr Fn(std::nullptr_t) noexcept : raw(0) {}
    constexpr Fn(Callback<static_cast<Function*>(nullptr)>) noexcept : raw(0) {}  // lets a template pass a null function for "no callback"
    template <auto function, class = std::enable_if_t<std::is_same_v<decltype(function), Function*>>> Fn(Callback<function>) noexcept : raw(rawOf<function>()) {
        static_cast<void>(&s_isListed<function>);  // lists the function before main: a mention of the variable is enough to have it initialised
    }
    static Fn fromRaw(u32 value) noexcept {
        Fn f;
        f.raw = value;
        return f;
    }

    explicit operator bool() const noexcept { return raw != 0; }
    friend bool operator==(Fn a, Fn b) noexcept { return a.raw == b.raw; }
    bool isKnown() const noexcept { return raw - First < s_count; }
    R operator()(A... a) const {
        if (!isKnown()) Callback_Refuse(raw);
        return s_list[raw - First](static_cast<A&&>(a)...);
    }

private:
    static constexpr u32 First = 0xCA110000;  // lowest value of a callback: neither a small number nor an address, so that random bytes are refused

    static u32 add(Function* function) noexcept {
        s_list = static_cast<Function**>(std::realloc(s_list, (s_count + 1) * sizeof *s_list));
        s_list[s_count] = function;
        return First + s_count++;
    }
    template <Function* function> static u32 rawOf() noexcept {  // the first call, perhaps already before main, enters the function into `s_list`
        static const u32 raw = add(function);
        return raw;
    }
    template <Function* function> static inline const bool s_isListed = rawOf<function>() != 0;

    static inline Function** s_list = nullptr;
    static inline u32 s_count = 0;
};
static_assert(std::is_trivial_v<Fn<void()>> && sizeof(Fn<void()>) == 4);
