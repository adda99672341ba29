// Builds the text of the status file, in JSON.
#pragma once
#include "core/types.h"
#include <span>
#include <string>
#include <string_view>

class StatusText {
public:
    void clear();
    void open(std::string_view key = {});  // begins an object; no key: an element of a list, or the whole text
    void close();
    void openList(std::string_view key);
    void closeList();
    void number(std::string_view key, i64 value);
    void word(std::string_view key, std::string_view value);  // `value` must not contain quotes, backslashes or control characters
    template <class Numbers> void numbers(std::string_view key, const Numbers& values) {
        begin(key);
        m_text += '[';
        bool isFirst = true;
        for (const i64 value : values) {
            if (!isFirst) m_text += ", ";
            isFirst = false;
            append(value);
        }
        m_text += ']';
    }
    const std::string& text() const { return m_text; }

private:
    std::string m_text;
    std::size_t m_depth = 0;
    bool m_isFirst = true;

    void begin(std::string_view key);
    void append(i64 value);
    void end(char bracket);
};
