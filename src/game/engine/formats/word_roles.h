// What each word of a level or a model file is used for.
#pragma once
#include "core/job.h"
#include "core/types.h"

#include <algorithm>
#include <vector>

enum class WordRole : u8 {
    Free,
    Checked,   // checked data of a kind that has no role of its own
    Vertices,  // the game writes into parts with this role or a later one
    Instances,
    ShownTextures,  // records of the level's animated textures, which hold the frames shown now
    ModelTextures,
    ModelChains,  // records of animated textures in models; the frames shown now are stored in parts with the role `ModelTextures`
    LiveObjects,
    Patterns
};

class WordRoles {
public:
    explicit WordRoles(std::size_t bytes) : m_roles((bytes + 3) / 4), m_patience(LeastPatience + Walks * u64(m_roles.size())) {}

    // Call before a walk over `words` words. False: all walks together have been too long, or the job was stopped. Damaged records may lead to the same long
    // lists again and again.
    bool spend(u64 words) {
        if (m_patience <= words || Job_IsStopped())
            m_patience = 0;
        else
            m_patience -= words;
        return m_patience != 0;
    }
    bool isWornOut() const { return m_patience == 0; }

    // False: a part of the range already has another role, or `spend` returns false. The range must lie in the file.
    bool claim(u64 offset, u64 size, WordRole role) { return take(offset, size, role, role); }
    // Like `claim`, but also false if a part of the range already has the same role.
    bool claimAlone(u64 offset, u64 size, WordRole role) { return take(offset, size, role, WordRole::Free); }
    bool is(u64 offset, WordRole role) const { return offset / 4 < m_roles.size() && m_roles[offset / 4] == role; }

private:
    static constexpr u64 LeastPatience = 1 << 20, Walks = 64;  // all walks together may be `LeastPatience` words long, plus `Walks` times the file

    bool take(u64 offset, u64 size, WordRole role, WordRole allowed) {
        const auto first = m_roles.begin() + std::ptrdiff_t(offset / 4), end = m_roles.begin() + std::ptrdiff_t((offset + size + 3) / 4);
        if (!spend(1 + size / 4)) return false;
        if (std::any_of(first, end, [=](WordRole word) { return word != WordRole::Free && word != allowed; })) return false;
        std::fill(first, end, role);
        return true;
    }

    std::vector<WordRole> m_roles;
    u64 m_patience;
};
