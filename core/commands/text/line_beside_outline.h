// An outline that gets another size keeps the lines of its dimensions as far beside it as they were. Their
// ends may lie deep in it: at rounded corners, where it is widest, or at its holes.
#pragma once

#include <optional>
#include <vector>

#include "database/ZrDbDimAssoc.h"
#include "notices/followed_changes.h"

class ZrDbDimension;
class ZrDbLinearDimension;

class LineBesideOutline
{
public:
    LineBesideOutline(const ZrDbDimAssoc& ties, const ZrDbDimension& before, const MoveOf& moveOf);
    void follow(ZrDbDimension& dimension, zr::ShownPoints& shown) const; // once that has

private:
    std::vector<ZrDbObjectId> outlinesOf(const ZrDbLinearDimension& dimension, zr::ShownPoints& shown) const;
    double reachAround(const ZrDbLinearDimension& dimension, const ZrGeVector3d& toLine, double distance,
                       zr::ShownPoints& shown) const;

    const MoveOf m_moveOf;
    std::vector<ZrDbObjectId> m_outlines; // at both ends; none: they keep their size
    ZrGeVector3d m_width;                 // from one end to the other
    double m_distance = 0;                // of the line, from the middle between them
};
