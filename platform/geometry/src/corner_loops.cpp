/*
 * Splits an outline of curves that follow each other into loops wherever it comes back to a
 * corner, and cuts curves where a corner of the outline touches them between their ends. Both
 * begin with the corners in the order in which the outline passes them, and two places count as
 * one if they are no farther apart than the gap. The splitting compares corners only, so a corner
 * that touches the inside of a curve is noticed there only once that curve has been cut.
 */
#include "geometry/corner_loops.h"

#include <algorithm>
#include <utility>

#include "geometry/box_tree.h"
#include "geometry/curves3d.h"

namespace zr
{
namespace
{

// Where each curve begins as the outline runs on, whichever way it was drawn. Empty: they don't follow each
// other.
std::vector<ZrGePoint3d> cornersAlong(const Outline& outline, double gap)
{
    const auto meet = [gap](const ZrGePoint3d& one, const ZrGePoint3d& other) {
        return one.distanceTo(other) <= gap;
    };
    // The first curve may be drawn against the run, so both its ends are tried. With curves AB,
    // CA, BC the try from A stops at B, and the one from B gives B, A, C.
    for (const ZrGePoint3d& first : {outline.front()->startPoint(), outline.front()->endPoint()}) {
        std::vector<ZrGePoint3d> corners{first};
        for (const ZrGeCurve3d* const curve : outline) {
            const ZrGePoint3d start = curve->startPoint(), end = curve->endPoint();
            if (!meet(corners.back(), start) && !meet(corners.back(), end))
                break;
            corners.push_back(meet(corners.back(), start) ? end : start);
        }
        // After a break the list is too short. Otherwise the last corner repeats the first and
        // goes, so that corner i is where curve i begins.
        if (corners.size() > outline.size() && meet(corners.back(), first)) {
            corners.pop_back();
            return corners;
        }
    }
    return {};
}

// Where the outline has been, or comes again.
std::vector<bool> passedTwice(const std::vector<ZrGePoint3d>& corners, double gap)
{
    // Its length is close to 1, so corners differ along it by about their distance at most, and
    // the inner loop may stop at the first one beyond the gap.
    const ZrGeVector3d aslant(0.7391, 0.5813, 0.3407); // along which few corners of drawings lie level
    std::vector<std::pair<double, std::size_t>> sorted;
    for (std::size_t i = 0; i < corners.size(); ++i)
        sorted.emplace_back(corners[i].asVector().dotProduct(aslant), i);
    std::ranges::sort(sorted);
    std::vector<bool> areSuch(corners.size());
    for (std::size_t i = 0; i < sorted.size(); ++i)
        for (std::size_t j = i + 1; j < sorted.size() && sorted[j].first - sorted[i].first <= gap; ++j)
            if (const std::size_t one = sorted[i].second, other = sorted[j].second;
                corners[one].distanceTo(corners[other]) <= gap)
                areSuch[one] = areSuch[other] = true;
    return areSuch;
}

// A cut, or the way to a hole. One line alone that comes back is a corner that was clicked twice.
bool isThereAndBack(const Outline& loop)
{
    return loop.size() <= 2 && std::ranges::all_of(loop, [](const ZrGeCurve3d* each) {
               return each->type() == ZrGe::kLineSeg3d;
           });
}

} // namespace

std::vector<Outline> loopsAtCorners(const Outline& curves, double gap)
{
    const std::vector<ZrGePoint3d> corners =
        curves.empty() ? std::vector<ZrGePoint3d>() : cornersAlong(curves, gap);
    const std::vector<bool> isPassedTwice = passedTwice(corners, gap);
    // Also taken if the curves don't follow each other: there are no corners then, and they come
    // back as one loop, unchanged.
    if (std::ranges::find(isPassedTwice, true) == isPassedTwice.end())
        return isThereAndBack(curves) ? std::vector<Outline>() : std::vector<Outline>{curves};
    std::vector<Outline> loops;
    std::vector<std::size_t> open;
    for (std::size_t i = 0; i < curves.size(); ++i) {
        open.push_back(i);
        const std::size_t next = (i + 1) % corners.size();
        if (next != 0 && !isPassedTwice[next])
            continue;
        const ZrGePoint3d& end = corners[next];
        // With corners A B C A D E the third curve ends at A, where curve 0 began: 0, 1, 2 become
        // a loop. Curves 3, 4, 5 close at the wrap to corner 0.
        const auto first = std::ranges::find_if(
            open, [&](std::size_t each) { return corners[each].distanceTo(end) <= gap; });
        if (first == open.end())
            continue;
        Outline loop;
        for (auto each = first; each != open.end(); ++each)
            loop.push_back(curves[*each]);
        // What stays open still hangs together, as the loop taken out began and ended at the same
        // place.
        open.erase(first, open.end());
        if (!isThereAndBack(loop))
            loops.push_back(std::move(loop));
    }
    return loops;
}

void cutSidesAtCorners(std::vector<std::unique_ptr<ZrGeCurve3d>>& sides, double gap)
{
    std::vector<FlatBox> boxes; // as seen along the Z axis, to find those that may be near
    std::vector<ZrGeBoundBlock3d> blocks;
    for (const auto& side : sides) {
        blocks.push_back(side->orthoBoundBlock());
        blocks.back().swell(gap);
        const ZrGePoint3d low = blocks.back().minPoint(), high = blocks.back().maxPoint();
        boxes.push_back({{low.x, low.y}, {high.x, high.y}});
    }
    const BoxTree tree(std::move(boxes));
    std::vector<std::vector<double>> cuts(sides.size());
    Outline outline;
    for (const auto& side : sides)
        outline.push_back(side.get());
    for (const ZrGePoint3d& corner :
         outline.empty() ? std::vector<ZrGePoint3d>() : cornersAlong(outline, gap)) {
        tree.visit(FlatBox::around({corner.x, corner.y}, {corner.x, corner.y}), [&](std::size_t i) {
            const ZrGeCurve3d& side = *sides[i];
            double place = 0;
            // Near its own ends the side has a corner already. The block also tests Z, which the
            // tree doesn't know.
            if (blocks[i].contains(corner) && side.startPoint().distanceTo(corner) > gap &&
                side.endPoint().distanceTo(corner) > gap &&
                side.closestPointTo(corner, place).distanceTo(corner) <= gap)
                cuts[i].push_back(place);
        });
    }
    std::vector<std::unique_ptr<ZrGeCurve3d>> all;
    for (std::size_t i = 0; i < sides.size(); ++i) {
        std::ranges::sort(cuts[i]);
        const ZrGeInterval whole = sides[i]->interval();
        double from = whole.lowerBound();
        for (const double to : cuts[i]) {
            if (sides[i]->evalPoint(from).distanceTo(sides[i]->evalPoint(to)) <= gap)
                continue; // two corners touch it there
            all.emplace_back(sides[i]->copy())->setInterval({from, to});
            from = to;
        }
        // The side itself keeps the last piece: cuts at 4 and 7 in 0 to 10 give copies for 0 to 4
        // and 4 to 7, and leave it 7 to 10.
        if (!cuts[i].empty())
            sides[i]->setInterval({from, whole.upperBound()});
        all.push_back(std::move(sides[i]));
    }
    sides = std::move(all);
}

} // namespace zr
