#include "geometry/corner_loops.h"

#include <algorithm>
#include <utility>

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
    for (const ZrGePoint3d& first : {outline.front()->startPoint(), outline.front()->endPoint()}) {
        std::vector<ZrGePoint3d> corners{first};
        for (const ZrGeCurve3d* const curve : outline) {
            const ZrGePoint3d start = curve->startPoint(), end = curve->endPoint();
            if (!meet(corners.back(), start) && !meet(corners.back(), end))
                break;
            corners.push_back(meet(corners.back(), start) ? end : start);
        }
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

// A cut, or the way to a hole.
bool isThereAndBack(const Outline& loop)
{
    return loop.size() == 2 && std::ranges::all_of(loop, [](const ZrGeCurve3d* each) {
               return each->type() == ZrGe::kLineSeg3d;
           });
}

} // namespace

std::vector<Outline> loopsAtCorners(const Outline& curves, double gap)
{
    const std::vector<ZrGePoint3d> corners =
        curves.empty() ? std::vector<ZrGePoint3d>() : cornersAlong(curves, gap);
    const std::vector<bool> isPassedTwice = passedTwice(corners, gap);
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
        const auto first = std::ranges::find_if(
            open, [&](std::size_t each) { return corners[each].distanceTo(end) <= gap; });
        if (first == open.end())
            continue;
        Outline loop;
        for (auto each = first; each != open.end(); ++each)
            loop.push_back(curves[*each]);
        open.erase(first, open.end());
        if (!isThereAndBack(loop))
            loops.push_back(std::move(loop));
    }
    return loops;
}

} // namespace zr
