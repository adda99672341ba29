/*
 * Builds JSON text piece by piece: values, objects and lists all start with begin(), which sets
 * comma, line break, indent and key, while the depth and the first-element flag carry the nesting
 * between calls, so each open needs its matching close.
 */
#include "ap/runtime/status_text.h"

#include <charconv>

void StatusText::clear() {
    m_text.clear();
    m_depth = 0;
    m_isFirst = true;
}

void StatusText::begin(std::string_view key) {
    if (!m_isFirst) m_text += ',';
    if (m_depth) m_text += '\n';
    m_text.append(2 * m_depth, ' ');
    m_isFirst = false;
    if (key.empty()) return;
    m_text += '"';
    m_text += key;
    m_text += "\": ";
}

void StatusText::append(i64 value) {
    char digits[24];
    m_text.append(digits, std::to_chars(digits, digits + sizeof digits, value).ptr);
}

void StatusText::end(char bracket) {
    --m_depth;
    m_text += '\n';
    m_text.append(2 * m_depth, ' ');
    m_text += bracket;
    // The closed object or list was itself an element, so whatever follows it needs a comma.
    m_isFirst = false;
}

void StatusText::open(std::string_view key) {
    begin(key);
    m_text += '{';
    ++m_depth;
    m_isFirst = true;
}
void StatusText::close() { end('}'); }
void StatusText::openList(std::string_view key) {
    begin(key);
    m_text += '[';
    ++m_depth;
    m_isFirst = true;
}
void StatusText::closeList() { end(']'); }

void StatusText::number(std::string_view key, i64 value) {
    begin(key);
    append(value);
}
void StatusText::word(std::string_view key, std::string_view value) {
    begin(key);
    m_text += '"';
    m_text += value;
    m_text += '"';
}
