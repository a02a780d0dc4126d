// Most of a large drawing are lines that look alike. When all of it is drawn, or much of it has changed,
// workers read thousands of them ahead, and draw those at once that look like one that stands on the display.
#pragma once

#include <span>
#include <vector>

#include "regeneration/LikeLines.h"

class LinesAhead
{
public:
    enum class Kind {
        All,    // nothing is drawn yet
        New,    // the others stay as they are
        Changed // the same, and they are still shown as they were
    };

    LinesAhead(std::span<ZrDbStub* const> entities, Kind kind) : m_entities(entities), m_kind(kind) {}

    // How many were drawn, from that object on; 0: it has to be drawn by itself.
    std::size_t draw(std::size_t next, const LikeLines& drawn);

private:
    void read(std::size_t begin);
    std::span<const LineCopy> alikeFrom(std::size_t first); // none: it can't be drawn so

    std::span<ZrDbStub* const> m_entities;
    Kind m_kind;
    std::size_t m_begin = 0, m_end = 0; // of those that were read
    std::vector<LineCopy> m_lines;      // without an entity: it is something else, or has to be cut
    std::vector<LineLook> m_looks;
    std::size_t m_endOfAlike = 0; // of the lines that look like the one before
};
