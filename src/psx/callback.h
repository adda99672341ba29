// `Fn<R(A...)>`: a callback in 4 bytes for the game's records, made as `callback<functionName>`. A damaged value ends the program when called, or reaches
// another function of the same kind. For the game's thread only.
#pragma once
#include "core/types.h"

#include <cstdlib>
#include <type_traits>

template <auto function> struct Callback {};
template <auto function> inline constexpr Callback<function> callback{};

[[noreturn]] void Callback_Refuse(u32 raw);

// `Kind` separates callbacks with the same parameters but different purposes.
template <class Signature, class Kind = Signature> struct Fn;
template <class R, class... A, class Kind> struct Fn<R(A...), Kind> {
    using Function = R(A...);
    u32 raw;  // 0: no function; else `First` + index in `s_list`

    Fn() = default;
    constexpr Fn(std::nullptr_t) noexcept : raw(0) {}
    constexpr Fn(Callback<static_cast<Function*>(nullptr)>) noexcept : raw(0) {}  // lets a template pass a null function for "no callback"
    template <auto function, class = std::enable_if_t<std::is_same_v<decltype(function), Function*>>> Fn(Callback<function>) noexcept : raw(rawOf<function>()) {
        static_cast<void>(&s_isListed<function>);  // This mention makes the compiler initialise `s_isListed`, which lists the function before main.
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
    static constexpr u32 First = 0xCA110000;  // neither a small number nor an address, so that a damaged value is usually refused

    static u32 add(Function* function) noexcept {
        s_list = static_cast<Function**>(std::realloc(s_list, (s_count + 1) * sizeof *s_list));
        s_list[s_count] = function;
        return First + s_count++;
    }
    template <Function* function> static u32 rawOf() noexcept {
        static const u32 raw = add(function);
        return raw;
    }
    template <Function* function> static inline const bool s_isListed = rawOf<function>() != 0;

    static inline Function** s_list = nullptr;
    static inline u32 s_count = 0;
};
static_assert(std::is_trivial_v<Fn<void()>> && sizeof(Fn<void()>) == 4);
