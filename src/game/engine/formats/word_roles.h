// What each word of a level or a model is for. The game writes into some parts of them while it runs: what was checked may not lie there.
#pragma once
#include "core/types.h"

#include <algorithm>
#include <vector>

enum class WordRole : u8 {
    Free,
    Checked,   // read only, so it stays as it was checked
    Vertices,  // the others are written, each by its own
    Instances,
    ShownTextures,
    ModelTextures,
    LiveObjects,
    Patterns
};

class WordRoles {
public:
    explicit WordRoles(std::size_t bytes) : m_roles((bytes + 3) / 4) {}

    // False when a part of it is something else. The bytes lie in the file.
    bool claim(u64 offset, u64 size, WordRole role) {
        const auto first = m_roles.begin() + std::ptrdiff_t(offset / 4), end = m_roles.begin() + std::ptrdiff_t((offset + size + 3) / 4);
        if (std::any_of(first, end, [=](WordRole word) { return word != WordRole::Free && word != role; })) return false;
        std::fill(first, end, role);
        return true;
    }
    bool is(u64 offset, WordRole role) const { return offset / 4 < m_roles.size() && m_roles[offset / 4] == role; }

private:
    std::vector<WordRole> m_roles;
};
