/*
 * Turns picked places into lines through the drawing and compares entries by the way they were
 * reached. A SelectorPoint takes its line from the viewport that is current when it is made. Both
 * equality operators rest on reachedAlike(), which looks at nesting alone, and the path functions
 * read the leaf that set_leaf() stored.
 */
#include "selected/picking_record.h"

#include "application/current_drawing.h"
#include "viewports/ZrViewport.h"

// Selector

SelectorPtr Selector::program()
{
    static const SelectorPtr record = std::make_shared<Selector>(Program);
    return record;
}

void Selector::add_intersection(double along, const ZrGePoint3d& world)
{
    // Of equal distances the newest comes first: with crossings at 1 and 3, another 3 goes to
    // index 1.
    const auto place = std::ranges::lower_bound(crossed, along, {}, &Crossed::along);
    crossed.insert(place, {SelectorPoint(world), along});
}

SelectorPtr Selector::set_leaf(SelectorPtr pick, const elab_stack& path, bool matchesAny)
{
    // Fewer than two entries mean that no block was passed, so the pick's own record serves.
    if (path.entries.size() < 2)
        return pick;
    const auto record = std::make_shared<Selector>(Nested);
    record->leaf = {std::move(pick), path, matchesAny};
    return record;
}

// SelectorPoint

SelectorPoint::SelectorPoint(const ZrGePoint3d& world) : point(world), flat(world)
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return;
    const pview& view = viewport->settings().view;
    const auto has = [&](short mode) { return (view.mode & mode) != 0; };
    // Drops the display depth and converts back, which moves the place along the line of sight.
    const auto onTheScreen = [&](bool perspective) {
        ZrGePoint3d place = viewport->cvwtd(world, perspective);
        place.z = 0;
        return viewport->cvdtw(place);
    };
    const ZrGeVector3d intoTheDrawing = -view.direction.normal();
    flat = onTheScreen(false);
    point = onTheScreen(true);
    direction = intoTheDrawing;
    // Distances along the direction, from the point. Clipping planes are given from the target towards the
    // eye.
    double front = has(ViewMode::FrontClipping) ? -view.frontClip : 0,
           back = has(ViewMode::BackClipping) ? -view.backClip : 0;
    // Lines start at the eye here and spread, so a depth along the view direction is divided by
    // the slope to get the length along the slanted line. With the eye at 10, a front plane at 4
    // and a slope of 0.5, front is 12.
    if (has(ViewMode::Perspective)) {
        point = view.target + view.direction;
        direction = (world - point).normal();
        const double slope = direction.dotProduct(intoTheDrawing), eye = view.direction.length();
        front = has(ViewMode::FrontClipNotAtEye) ? (eye - view.frontClip) / slope : 0;
        back = has(ViewMode::BackClipping) ? (eye - view.backClip) / slope : 0;
    }
    // A segment's direction spans both planes: without perspective, clips of 5 and -3 give front
    // -5 and back 3, so its length is 8.
    if (has(ViewMode::Perspective) || has(ViewMode::FrontClipping)) {
        point += direction * front;
        type = has(ViewMode::BackClipping) ? Segment : Ray;
        if (type == Segment)
            direction *= back - front;
    } else if (has(ViewMode::BackClipping)) {
        // With a back plane alone the ray starts there and runs towards the viewer.
        point += direction * back;
        direction = -direction;
        type = Ray;
    }
}

// Comparing

namespace
{

bool isNested(const SelectorPtr& selector)
{
    return selector && selector->type() == Selector::Nested;
}

bool samePath(const elab_stack& a, const elab_stack& b)
{
    return std::ranges::equal(a.entries, b.entries, [](const auto& x, const auto& y) {
        return x.address == y.address && x.instance == y.instance;
    });
}

bool reachedAlike(const SelectorPtr& a, const SelectorPtr& b)
{
    // One side with matchesAny is enough, so such an entry equals a direct pick and a nested one,
    // though those two differ from each other.
    if (a == b || (isNested(a) && a->leaf.matchesAny) || (isNested(b) && b->leaf.matchesAny))
        return true;
    if (isNested(a) && isNested(b))
        return samePath(a->leaf.path, b->leaf.path);
    // A window and a click count as alike, and so does an entry without a record.
    return !isNested(a) && !isNested(b);
}

} // namespace

bool ent_id::operator==(const ent_id& other) const
{
    return entity == other.entity && reachedAlike(selector, other.selector);
}

bool subent_id::operator==(const subent_id& other) const
{
    return id == other.id && reachedAlike(selector, other.selector);
}

// Paths

ZrDbObjectIdArray extractFullPath(const ent_id& entry, int& method)
{
    ZrDbObjectIdArray path{entry.entity};
    method = entry.selector ? entry.selector->type() : 0;
    if (!isNested(entry.selector) || entry.entity == entry.leaf)
        return path;
    const Selector::Leaf& leaf = entry.selector->leaf;
    // The inner pick tells the method, so the caller doesn't get Nested for a known pick.
    method = leaf.pick ? leaf.pick->type() : 0;
    // Depth 0 is the outermost entity, which the path already holds. Whatever lies deeper than the
    // picked leaf is left out.
    for (std::size_t depth = 1; depth < leaf.path.entries.size(); ++depth) {
        const std::int64_t address = leaf.path.entries[depth].address;
        if (address == -1)
            continue;
        path.append(reinterpret_cast<ZrDbStub*>(address));
        if (path.last() == entry.leaf)
            break;
    }
    return path;
}

void extractFullSubentPath(const ent_id& entry, ZrArray<ZrDbFullSubentPath>& paths)
{
    int method = 0;
    const ZrDbFullSubentPath path(extractFullPath(entry, method), {});
    if (!entry.hasParts()) {
        paths.append(path);
        return;
    }
    for (const subent_id& part : *entry.parts) {
        paths.append(path);
        paths.last().setSubentId(part.id);
    }
}
