// Most lines of a drawing look like one that was drawn a moment ago. They need not find out again how: they
// take its entry on the display and only bring their own ends.
#pragma once

#include <array>
#include <optional>

#include "gi/colour.h"
#include "regeneration/header_tailer.h"

class ZrDbLine;

struct LineLook { // a continuous line's: scales of linetypes don't count
    ZrCmEntityColor color;
    ZrDbStub *space = nullptr, *layer = nullptr, *linetype = nullptr;
    ZrCmTransparency transparency;
    short lineWeight = 0;
    bool operator==(const LineLook&) const = default;
};
// Its id is told besides, as lines that are only read have none.
LineLook lookOf(const ZrDbLine& line, const ZrDbStub* id);
// Nothing: it looks different for another reason, or has to be cut. Any thread.
std::optional<LineCopy> copyOf(const ZrDbLine& line, ZrDbStub* id, const ZrViewport& viewport);

// Forget them when others may have changed the drawing, its layers or its views meanwhile.
class LikeLines
{
public:
    bool draw(const ZrDbLine& line); // false: none of them looks like it, or it has to be cut
    void noteDrawn(const ZrDbLine& line);
    const ZrDbStub* find(const LineLook& look) const; // null: none looks so
    void forget() { *this = {}; }
    bool isEmpty() const { return !m_drawn.front().line; }

private:
    struct Drawn {
        ZrDbStub* line = nullptr; // null: a free place
        LineLook look;
    };

    std::array<Drawn, 8> m_drawn; // neighbours may lie on different layers
    std::size_t m_next = 0;       // to be replaced
};
