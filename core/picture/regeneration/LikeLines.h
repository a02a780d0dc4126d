// Most lines of a drawing look like one that was drawn a moment ago. They need not find out again how: they
// take its entry on the display and only bring their own ends.
#pragma once

#include <array>

#include "database/stub.h"
#include "gi/colour.h"

class ZrDbLine;

// Forget them when others may have changed the drawing, its layers or its views meanwhile.
class LikeLines
{
public:
    bool draw(const ZrDbLine& line); // false: none of them looks like it, or it has to be cut
    void noteDrawn(const ZrDbLine& line);
    void forget() { m_drawn = {}; }

private:
    struct Look { // a continuous line's: scales of linetypes don't count
        ZrCmEntityColor color;
        ZrDbStub *space, *layer, *linetype;
        ZrCmTransparency transparency;
        short lineWeight;
        bool operator==(const Look&) const = default;
    };
    struct Drawn {
        ZrDbStub* line = nullptr; // null: a free place
        Look look = {};
    };
    static bool isPlain(const ZrDbLine& line);
    static Look lookOf(const ZrDbLine& line);

    std::array<Drawn, 8> m_drawn; // neighbours may lie on different layers
    std::size_t m_next = 0;       // to be replaced
};
