// Which references have been drawn in this pass, so that others like them can be copied: those of the
// drawing, and those inside the object that is being drawn.
#pragma once

#include <map>
#include <optional>
#include <utility>
#include <vector>

#include "drawcontext/ZrGiSubEntityTraitsImp.h"
#include "geometry/matrices.h"
#include "regeneration/extents.h"

class SharedBlocks
{
public:
    using Path = std::vector<std::int64_t>; // keys of the objects around one, the outermost first

    // How a reference is drawn, but for its place.
    struct Shape {
        ZrDbStub* entity = nullptr;
        ZrDbObjectId block;
        ZrGeMatrix3d placement; // in the world
        OutputLook look;
        Path around;

        bool isLike(const Shape& other) const;
    };

    explicit SharedBlocks(bool alsoNested) : m_alsoNested(alsoNested) {}

    std::optional<Shape> shapeOf(const ZrGiDrawable& drawable, const OutputLook& look, Path around) const;

    bool copy(const Shape& shape); // false: it has to be drawn
    void noteDrawn(const Shape& shape, const std::optional<xtstruc>& extents);
    void noteViewDependence() { m_dependsOnBlock = true; } // of something inside the reference being drawn

    // While one is drawn. What holds for it holds for the references around it, too.
    class Reference
    {
    public:
        explicit Reference(SharedBlocks& blocks)
            : m_blocks(blocks), m_wasNoted(std::exchange(blocks.m_dependsOnBlock, false))
        {
        }
        ~Reference() { m_blocks.m_dependsOnBlock |= m_wasNoted; }
        Reference(const Reference&) = delete;
        Reference& operator=(const Reference&) = delete;

    private:
        SharedBlocks& m_blocks;
        const bool m_wasNoted;
    };

    void printOptBlkInfo() const;

private:
    struct Drawn {
        Shape shape;
        xtstruc extents;
    };
    using Candidates = std::map<ZrDbObjectId, std::vector<Drawn>>; // by block

    static bool copy(const Shape& shape, const Drawn& drawn);

    bool m_alsoNested;
    std::vector<Candidates> m_levels;                          // by the number of objects around them
    std::map<const ZrDbStub*, std::pair<int, Shape>> m_copies; // how many there are of each source
    int m_references = 0;
    bool m_dependsOnBlock = false;
};
