// An area that waits for the rest of its edges.
#pragma once

#include <memory>
#include <vector>

#include "drawcontext/ZrGiSubEntityTraitsImp.h"
#include "geometry/matrices.h"
#include "runtime/ZrArray.h"

class ZrGeCurve2d;
class ZrGiGradientFill;

class FillDefinition
{
public:
    FillDefinition(const ZrGiFill& fill, const ZrGeMatrix3d& model,
                   const ZrGiSubEntityTraitsImp::Values& look);
    ~FillDefinition();

    // Texts in it are left out, and don't count for what it covers.
    void addEdgeLoop(const ZrArray<const ZrGeCurve2d*>& loop, bool isText);
    const ZrGiSubEntityTraitsImp::Values& look() const { return m_look; }
    void generateVrelGeometry() const; // in all viewports that are being drawn

private:
    struct Loop {
        std::vector<std::unique_ptr<ZrGeCurve2d>> curves;
        bool isText;
    };
    void updateExtents() const;
    std::vector<ZrGePoint2d> outlineOf(const Loop& loop) const;
    std::vector<Loop> loopsWithinBoundaries() const; // in straight pieces

    std::unique_ptr<ZrGiFill> m_fill;
    ZrGeMatrix3d m_model;
    ZrGiSubEntityTraitsImp::Values m_look; // as it was when the fill was set
    std::vector<Loop> m_loops;
};

// A part of its area, in the world: among faces and in perspective it is a picture, seen within the outline.
void takeGradient(const ZrGiGradientFill& gradient, const ZrGeMatrix3d& toWorld,
                  const std::vector<ZrGePoint3d>& outline);
