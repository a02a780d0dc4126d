// What outlines at a distance are put together from.
#pragma once

#include "geometry/box_tree.h"
#include "geometry/curves3d.h"

#include <memory>
#include <vector>

namespace zr
{

struct OffsetPart {
    std::unique_ptr<ZrGeCurve3d> curve;
    bool isCorner = false; // an arc about a corner of the source
    bool goesOn = false;   // beyond its side, to where that meets the next one
    bool isCut = false;
};

// Bits of closed outlines, none longer than that, which lead nowhere: where a part only touches another one,
// rounding leaves them.
void dropLooseBits(std::vector<OffsetPart>& parts, double longest, double reach);

// One chain for each connected outline, in the order of the source. The parts of one needn't follow each
// other there: what lies between them may have come apart.
std::vector<std::vector<OffsetPart>> chained(std::vector<OffsetPart> parts, double reach);

// Where two sides have met in one line, beyond a notch.
void joinStraight(std::vector<OffsetPart>& chain, double tolerance);

// As seen along the Z axis; endless curves reach very far.
FlatBox flatBoxOf(const ZrGeCurve3d& curve, double more);
std::vector<FlatBox> boxesOf(const std::vector<std::unique_ptr<ZrGeCurve3d>>& pieces);

// What the source has near a point.
class Surroundings
{
public:
    Surroundings(const std::vector<std::unique_ptr<ZrGeCurve3d>>& pieces, double distance);

    bool comeNearer(const ZrGePoint3d& point) const;                    // than the distance
    bool lieAcross(const ZrGeLineSeg3d& way, const ZrGeTol& tol) const; // behind its start

private:
    const std::vector<std::unique_ptr<ZrGeCurve3d>>& m_pieces;
    const double m_distance;
    const BoxTree m_tree;
};

} // namespace zr
