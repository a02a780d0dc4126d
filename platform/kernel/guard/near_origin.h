// The kernel's numbers have few digits left far from the origin, as where a plan has the coordinates of its
// country: lines don't quite meet there, and cylinders miss the ground. So all that is made there of shapes
// is made near the origin, and brought to its place.
#pragma once

#include <memory>
#include <tuple>
#include <vector>

#include "geometry/plane.h"
#include "kernel/guard/carried.h"

namespace zr::kernel
{
template <class T, class... All>
concept OneOf = (std::same_as<T, All> || ...);

class Near : public Carried
{
public:
    explicit Near(const ZrDbExtents& room); // of what is given

    using Carried::back;
    using Carried::of;
    ZrGePlane of(const ZrGePlane& plane) const;
    ZrGeMatrix3d of(const ZrGeMatrix3d& map) const;
    Sight of(const Sight& sight) const { return {of(sight.point), sight.direction}; }
    SeenSheet of(const SeenSheet& sheet) { return {of(sheet.shape), of(sheet.sight), sheet.side}; }
    CutPart of(const CutPart& part) const { return {of(part.sight), part.sides}; }
    SweepPath of(const SweepPath& path);
    // Numbers, directions and wishes stay as they are.
    template <class T> T given(const T& value)
    {
        if constexpr (OneOf<T, SharedShape, std::vector<SharedShape>, Curves, std::vector<Curves>, SweepPath,
                            SweepWishes, LoftWishes, BlendEnd, std::vector<BlendEnd>,
                            std::vector<EdgeOfShape>, SeenSheet, CutPart, ZrGePoint3d,
                            std::vector<ZrGePoint3d>, ZrGePlane, ZrGeMatrix3d>)
            return of(value);
        else
            return value;
    }

    ZrGePoint3d back(const ZrGePoint3d& point) const;
    SharedShape back(const SharedShape& shape) const;
    CutPart back(const CutPart& part) const
    {
        return {{back(part.sight.point), part.sight.direction}, part.sides};
    }
    std::vector<SharedShape> back(std::vector<SharedShape> made) const;
    FaceCurves back(FaceCurves made) const;
    FilletedSheets back(const FilletedSheets& made) const;
    TrimmedSheet back(const TrimmedSheet& made) const { return {back(made.left), back(made.part)}; }

private:
    std::vector<std::unique_ptr<ZrGeCurve3d>> m_paths;
};

// Where a call works: where the first thing lies that it gets.
class Room
{
public:
    void see(const SharedShape& shape) { see(std::vector{shape}); }
    void see(const std::vector<SharedShape>& shapes) { take(boxAround(shapes)); }
    void see(const Curves& line) { see(std::vector<Curves>{line}); }
    void see(const std::vector<Curves>& lines) { take(boxAround(lines)); }
    void see(const SeenSheet& sheet) { see(sheet.shape); }
    void see(const BlendEnd& end) { see(end.edges); }
    void see(const std::vector<EdgeOfShape>& edges)
    {
        if (!edges.empty())
            see(edges.front().shape);
    }
    void see(const auto&) {}
    const ZrDbExtents& box() const { return m_box; }

private:
    void take(const ZrDbExtents& box)
    {
        if (!m_box.isValid())
            m_box = box;
    }
    ZrDbExtents m_box;
};

// Others measure, or only copy what they get.
template <class Result>
constexpr bool makesShapes =
    OneOf<Result, ShapeResult, std::vector<SharedShape>, FaceCurves, FilletedSheets, TrimmedSheet>;

template <class Result, class... Given>
Result doneNearOrigin(ShapeKernel& kernel, auto function, std::tuple<Given...>& arguments)
{
    Room room;
    std::apply([&](const auto&... each) { (room.see(each), ...); }, arguments);
    Near near(room.box());
    return near.back(
        std::apply([&](const auto&... each) { return (kernel.*function)(near.given(each)...); }, arguments));
}
} // namespace zr::kernel
