// The faces of a shape as they go on beyond their edges. Where something was cut off, they still tell where
// its corners and edges would be, and drawings measure up to there.
#pragma once

#include <deque>
#include <optional>
#include <utility>
#include <vector>

#include "geometry/curves3d.h"
#include "modeler/shape.h"

namespace zr
{

class CarriedOnFaces
{
public:
    explicit CarriedOnFaces(const Shape& shape);

    // Three that meet in the corner there, or would, the nearest ones. Empty: there is none.
    std::vector<int> meetingIn(const ZrGePoint3d& corner) const;
    std::optional<ZrGePoint3d> meetingOf(const std::vector<int>& faces) const; // three flat ones
    // The ends of the straight edge that has its middle there, or would have.
    using Ends = std::pair<ZrGePoint3d, ZrGePoint3d>;
    std::optional<Ends> endsAround(const ZrGePoint3d& middle) const;

    // Whether there is such a point, or would be; a centre has to be there. `kind`: of object snaps.
    bool have(int kind, const ZrGePoint3d& place) const;
    // All of them that somebody sees there who looks along the sight. It is null: exactly there.
    std::vector<ZrGePoint3d> pointsSeen(int kind, const ZrGePoint3d& place, const ZrGeVector3d& sight) const;

    // What has become of a face that the shape had before. Below 0: it is gone.
    int laterOf(const CarriedOnFaces& before, int face) const;
    bool isSame(int face, const CarriedOnFaces& before, int faceBefore) const;
    bool touches(int face, const ZrGePoint3d& corner) const;
    // Whether what these ones meet there wasn't there before.
    bool meetNew(const std::vector<int>& faces, const ZrGePoint3d& corner,
                 const CarriedOnFaces& before) const;
    // Whether the body has come to lie on the other side of a face there: then the corner is another one.
    bool isTurnedAt(const ZrGePoint3d& corner, const CarriedOnFaces& before) const;
    // Each face that ended at the corner has one of the same slope at this one.
    bool meetAlike(const ZrGePoint3d& corner, const CarriedOnFaces& before,
                   const ZrGePoint3d& cornerBefore) const;

private:
    struct Face {
        const Form* surface;
        ZrGePoint3d middle;
        std::vector<ZrGePoint3d> corners;
        ZrGeVector3d outwards{}; // of the body, for flat ones; zero: it has no inside
    };
    static bool areOpposed(const Face& a, const Face& b) { return a.outwards.dotProduct(b.outwards) < 0; }
    void addFace(int face);
    void addBorders();
    const Face& at(int face) const { return m_faces[static_cast<std::size_t>(face)]; }
    std::vector<int> goingThrough(const ZrGePoint3d& place) const; // the nearest first
    std::optional<Ends> endsOn(const ZrGePoint3d& middle, const ZrGeVector3d& along,
                               const ZrGeInterval& edge) const;
    bool haveEdgeAt(const ZrGePoint3d& place) const;
    bool haveQuadrantAt(const ZrGePoint3d& place) const;
    std::optional<ZrGePoint3d> placeOnRim(const ZrGeCircArc3d& rim, const ZrGePoint3d& place,
                                          const ZrGeVector3d& sight) const;
    bool isInGroove(const ZrGeCircArc3d& rim, const ZrGePoint3d& place) const;
    std::vector<ZrGePoint3d> centresSeen(const ZrGePoint3d& place, const ZrGeVector3d& sight) const;
    std::vector<ZrGePoint3d> quadrantsSeen(const ZrGePoint3d& place, const ZrGeVector3d& sight) const;
    std::vector<ZrGePoint3d> lostQuadrantsSeen(const ZrGePoint3d& place, const ZrGeVector3d& sight) const;
    std::vector<ZrGePoint3d> crossings(const ZrGePoint3d& place, const ZrGeVector3d& sight) const;
    int like(const Face& other) const; // below 0: there is none

    const Shape& m_shape;
    const double m_near;
    std::vector<Face> m_faces;
    std::deque<Form> m_borders;
};

std::optional<ZrGeCircArc3d> circleOf(const Shape& shape, int edge); // nothing: it isn't round
double nearTo(const Shape& shape);                                   // how far off a point may lie

} // namespace zr
