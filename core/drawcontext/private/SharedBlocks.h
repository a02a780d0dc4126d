// Which references have been drawn in this pass, so that others like them can be copied.
#pragma once

#include <map>
#include <optional>
#include <vector>

#include "drawcontext/ZrGiSubEntityTraitsImp.h"
#include "geometry/matrices.h"
#include "regeneration/extents.h"

class SharedBlocks
{
public:
    // How a reference is drawn, but for its place.
    struct Shape {
        ZrDbStub* entity = nullptr;
        ZrDbObjectId block;
        ZrGeMatrix3d placement;
        OutputLook look;

        bool isLike(const Shape& other) const;
    };

    static std::optional<Shape> shapeOf(const ZrGiDrawable& drawable, const OutputLook& look);

    bool copy(const Shape& shape); // false: it has to be drawn
    void noteDrawn(const Shape& shape);
    void noteViewDependence() { m_dependsOnBlock = true; } // of something inside the reference being drawn

    void printOptBlkInfo() const;

private:
    struct Drawn {
        Shape shape;
        xtstruc extents;
        int copies = 0;
    };

    std::map<ZrDbObjectId, std::vector<Drawn>> m_drawn; // by block
    int m_references = 0;
    bool m_dependsOnBlock = false;
};
