#include "regeneration/extents.h"

#include <algorithm>
#include <cmath>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbLayoutManager.h"
#include "database/ZrDbViewport.h"
#include "geometry/corners.h"
#include "regeneration/plot_queries.h"
#include "variables/system_variables.h"
#include "viewports/frozen_layers.h"
#include "viewports/view_scale.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

namespace
{
// Where the whole numbers of one space lie in the world.
struct IndexScale {
    double origin[3] = {-50, -50, -50};
    double size = 100; // of the longest axis
    double scale[3] = {units / 100, units / 100, units / 100};

    static constexpr double units = 4294967291.0;
};

struct IndexScales {
    IndexScale model, paper;
};

IndexScale& indexScale(bool paper)
{
    static IndexScale noDocument;
    ZrDocGlobals* const globals = GetDocGlobals();
    if (!globals)
        return noDocument;
    IndexScales& scales = globals->part<IndexScales>();
    return paper ? scales.paper : scales.model;
}

struct Range {
    double low = 1e100, high = -1e100;

    void add(double value)
    {
        low = std::min(low, value);
        high = std::max(high, value);
    }
};

constexpr double margin = 2; // as wide as the drawing, on each side

void scaleAxis(IndexScale& scale, int axis, Range range)
{
    constexpr double usual = 10, leastRange = 1e-6, leastRoom = 1e-10, farthest = 1e19;
    if (range.low > range.high)
        range = {-usual, usual};
    if (range.high - range.low < leastRange) {
        const double room = std::max(std::abs(range.low) / 2, leastRoom);
        range = {range.low - room, range.high + room};
    }
    range = {std::max(range.low, -farthest), std::min(range.high, farthest)};
    const double size = range.high - range.low;
    scale.scale[axis] = IndexScale::units / (size * (1 + 2 * margin));
    scale.origin[axis] = range.low - margin * size;
}

iestruc converted(const IndexScale& scale, const xtstruc& world)
{
    iestruc numbers;
    for (int axis = 0; axis < 3; ++axis) {
        const double low = (world.min[axis] - scale.origin[axis]) * scale.scale[axis];
        const double high = (world.max[axis] - scale.origin[axis]) * scale.scale[axis];
        if (!(low >= 0 && high <= IndexScale::units && low <= high))
            return invalid_ixt;
        numbers.min[axis] = static_cast<std::uint32_t>(low);
        numbers.max[axis] = static_cast<std::uint32_t>(high);
    }
    return numbers;
}

struct Limits {
    ZrGePoint2d min, max;
};

Limits limits(bool paper)
{
    const ZrDbHeader& header = *activeHeader();
    return paper ? Limits{header.plimmin(), header.plimmax()} : Limits{header.limmin(), header.limmax()};
}
} // namespace

void xtscale(bool paper, bool includeView)
{
    if (!activeHeader())
        return;
    Range ranges[3];
    const xtstruc extents = spaceExtents(paper);
    for (int axis = 0; axis < 3; ++axis)
        if (extents.max[axis] > extents.min[axis]) {
            ranges[axis].add(extents.min[axis]);
            ranges[axis].add(extents.max[axis]);
        }
    const auto add = [&](const ZrGePoint2d& point) {
        ranges[0].add(point.x);
        ranges[1].add(point.y);
    };
    add(limits(paper).min);
    add(limits(paper).max);
    if (const ZrViewport* const viewport = GetCurVP(); viewport && includeView) {
        const DisplayRect& window = viewport->scale().window;
        add({window.xMin, window.yMin});
        add({window.xMax, window.yMax});
    }
    for (int axis = 0; axis < 3; ++axis)
        scaleAxis(indexScale(paper), axis, ranges[axis]);
}

iestruc cvextoi(const xtstruc& world)
{
    return converted(indexScale(false), world);
}

iestruc pcvextoi(const xtstruc& world)
{
    return converted(indexScale(true), world);
}

ChangeOfIndex widenIndex(bool paper, const xtstruc& box)
{
    IndexScale& scale = indexScale(paper);
    const IndexScale before = scale;
    ChangeOfIndex change{};
    for (int axis = 0; axis < 3; ++axis) {
        const double covered = IndexScale::units / before.scale[axis], size = covered / (1 + 2 * margin),
                     low = before.origin[axis] + margin * size;
        scaleAxis(scale, axis, {std::min(low, box.min[axis]), std::max(low + size, box.max[axis])});
        change.factor[axis] = scale.scale[axis] / before.scale[axis];
        change.shift[axis] = (before.origin[axis] - scale.origin[axis]) * scale.scale[axis];
    }
    return change;
}

// Numbers are rounded down.
iestruc ChangeOfIndex::operator()(const iestruc& before) const
{
    iestruc now;
    for (int axis = 0; axis < 3; ++axis) {
        const auto changed = [&](double number) {
            const double place = number * factor[axis] + shift[axis];
            return static_cast<std::uint32_t>(std::min(std::max(place, 0.0), IndexScale::units));
        };
        now.min[axis] = changed(before.min[axis]);
        now.max[axis] = changed(before.max[axis] + 1.0);
    }
    return now;
}

namespace
{
// The planes through the eye and the sides of a window, in the numbers of the index.
void addSides(const DisplayRect& window, const ViewProjection& projection, const IndexScale& scale,
              eregion& region)
{
    const ZrGePoint3d start =
        projection.toDisplay({scale.origin[0], scale.origin[1], scale.origin[2]}, false);
    const double away = projection.isPerspective() ? projection.cameraDistance() / projection.focalDistance()
                                                   : 1,
                 nearer = projection.isPerspective() ? 1 / projection.focalDistance() : 0;
    const auto add = [&](int axis, double limit, double inwards) {
        eregion::Side& side = region.sides[static_cast<std::size_t>(region.sideCount++)];
        side.from = inwards * (start[axis] - limit * (away - start.z * nearer));
        for (int i = 0; i < 3; ++i) {
            ZrGeVector3d step;
            step[i] = 1 / scale.scale[i];
            const ZrGeVector3d seen = projection.toDisplay(step);
            side.along[i] = inwards * (seen[axis] + limit * seen.z * nearer);
        }
    };
    add(0, window.xMin, 1);
    add(0, window.xMax, -1);
    add(1, window.yMin, 1);
    add(1, window.yMax, -1);
}

// False: nothing lies there but what has no known place.
bool limitTo(const xtstruc& box, const IndexScale& scale, eregion& region)
{
    for (int axis = 0; axis < 3; ++axis) {
        const auto number = [&](double value) { return (value - scale.origin[axis]) * scale.scale[axis]; };
        const auto inIndex = [](double place) {
            return static_cast<std::uint32_t>(std::clamp(place, 0.0, IndexScale::units));
        };
        const double from = number(box.min[axis]), to = number(box.max[axis]);
        if (from > IndexScale::units || to < 0) {
            region.reject();
            return false;
        }
        const std::uint32_t low = inIndex(from), high = inIndex(to);
        region.minimum[axis] = low > 0 ? low - 1 : 0;
        region.maximum[axis] = high + 1;
    }
    return true;
}
} // namespace

void indexRegionOf(double xMin, double yMin, double xMax, double yMax, eregion& region)
{
    region = {};
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return;
    const IndexScale& scale = indexScale(viewport->isPaperspace());
    xtstruc all;
    for (int axis = 0; axis < 3; ++axis) {
        all.min[axis] = scale.origin[axis];
        all.max[axis] = scale.origin[axis] + IndexScale::units / scale.scale[axis];
    }
    // As deep as the index: a line of sight through the window passes all of it, from the eye on.
    const ViewProjection& projection = viewport->projection();
    xtstruc deep;
    for (const ZrGePoint3d& corner : zr::cornersOf(all.min, all.max))
        deep.add(viewport->cvwtd(corner, false));
    if (projection.isPerspective())
        deep.max.z = std::min(deep.max.z, projection.nearest());
    deep.min = {xMin, yMin, std::min(deep.min.z, deep.max.z)};
    deep.max = {xMax, yMax, deep.max.z};
    xtstruc seen;
    for (const ZrGePoint3d& corner : zr::cornersOf(deep.min, deep.max))
        seen.add(viewport->cvdtw(projection.unprojected(corner)));
    if (limitTo(seen, scale, region) && !projection.isPlan())
        addSides({xMin, yMin, xMax, yMax}, projection, scale, region);
}

eregion indexColumnOf(xtstruc box, bool paper)
{
    box.min.z = -HUGE_VAL;
    box.max.z = HUGE_VAL;
    eregion region;
    limitTo(box, indexScale(paper), region);
    return region;
}

namespace
{
// Viewports count for what a layout covers, also those that can't be seen because their layer is frozen. Only
// plots may leave such ones out.
void addLayoutViewports()
{
    const ZrDbObjectPointer<ZrDbLayout> layout(
        ZrDbLayoutManagerImp::getLayoutIdFromBTR(curDwg->paperSpaceId()));
    if (!layout)
        return;
    const bool leavesOut = (inPlot() || inPlotPreview()) && getSysVarInt(L"OMITFROZENVPEXTENTFORPLOT");
    xtstruc extents = spaceExtents(true);
    FrozenLayers frozen;
    for (const ZrDbObjectId id : layout->getViewportArray()) {
        const ZrDbObjectPointer<ZrDbViewport> entity(id);
        if (!entity || entity->number() == 1 || !entity->isOn() || (leavesOut && frozen.hide(id)))
            continue;
        const ZrGeVector3d half(entity->width() / 2, entity->height() / 2, 0);
        extents.add(entity->centerPoint() - half);
        extents.add(entity->centerPoint() + half);
    }
    if (!spaceExtents(true).contains(extents))
        setSpaceExtents(true, extents);
}
} // namespace

bool windowOfAll(s_wnd& window, double aspectRatio, const ZrViewport& viewport, bool withoutViewports)
{
    constexpr double farthest = 0.999999; // of the way to the eye
    xtstruc box;
    const bool paper = viewport.isPaperspace();
    if (paper && activeHeader() && !withoutViewports)
        addLayoutViewports();
    if (activeHeader())
        box = spaceExtents(paper);
    const bool isPoint = box.min.x == box.max.x && box.min.y == box.max.y && box.min.z == box.max.z;
    if (activeHeader() && (box.isEmpty() || isPoint)) {
        const Limits all = limits(paper);
        const double depth = std::max(all.max.x - all.min.x, all.max.y - all.min.y) / 2;
        box = all.min.x == all.max.x ? xtstruc{{0, 0, 0}, {10, 10, 10}}
                                     : xtstruc{{all.min.x, all.min.y, -depth}, {all.max.x, all.max.y, depth}};
    } else if (!activeHeader())
        box = {{0, 0, -6}, {12, 9, 6}};

    xtstruc seen;
    for (const ZrGePoint3d& corner : zr::cornersOf(box.min, box.max)) {
        if (viewport.projection().isPerspective() &&
            viewport.cvwtd(corner, false).z > farthest * viewport.projection().cameraDistance())
            return false;
        seen.add(viewport.cvwtd(corner));
    }
    window.width = seen.max.x - seen.min.x;
    window.height = seen.max.y - seen.min.y;
    if (aspectRatio > 0) {
        window.height = std::max(window.height, window.width / aspectRatio);
        window.width = window.height * aspectRatio;
    }
    window.centre = {seen.min.x + window.width / 2, seen.min.y + window.height / 2};
    return true;
}

xtstruc spaceExtents(bool paper)
{
    const ZrDbHeader* const header = activeHeader();
    return !header ? xtstruc()
           : paper ? xtstruc{header->pextmin(), header->pextmax()}
                   : xtstruc{header->extmin(), header->extmax()};
}

void setSpaceExtents(bool paper, const xtstruc& extents)
{
    if (!activeHeader())
        return;
    const ZrDbImpDatabase::Quiet quiet(curDwg->imp());
    ZrDbHeader& header = *activeHeader();
    if (paper) {
        header.setPextmin(extents.min);
        header.setPextmax(extents.max);
    } else {
        header.setExtmin(extents.min);
        header.setExtmax(extents.max);
    }
}
