// Which curves touch end to end.
#include <algorithm>
#include <array>
#include <cmath>
#include <memory>
#include <optional>
#include <tuple>
#include <utility>
#include <vector>

#include "database/clone/differences.h"
#include "database/curve_joining.h"
#include "database/group_lists.h"
#include "database/open_objects.h"
#include "geometry/box_tree.h"
#include "geometry/curves3d.h"

namespace
{

// Numbers the ends of curve n as 2n and 2n + 1, so that end / 2 is the curve and end ^ 1 its other
// end. After add and addCover have filled the lists, find sets doubles aside, pairs the ends that
// meet and walks from partner to partner. It drops ends from the list, so an object serves for one
// run.
class Chains
{
public:
    struct Course {
        ZrGePoint3d start, middle, end;
        // fromEnd points against the curve's own direction. Two curves that leave a common point
        // the same way thus have equal vectors, whichever of their ends lies there.
        ZrGeVector3d fromStart, fromEnd; // the ways into the curve, as long as 1
        double length = 0;
    };
    struct Cover { // a curve on which others may lie, open or closed
        ZrDbObjectId id;
        double length = 0;
        zr::FlatBox box; // seen from above
    };

    void add(ZrDbObjectId id, const Course& course, const ZrDbCurveLook& look)
    {
        const std::size_t curve = m_ids.size();
        m_ids.push_back(id);
        m_courses.push_back(course);
        m_looks.push_back(look);
        m_ends.push_back({course.start, 2 * curve});
        m_ends.push_back({course.end, 2 * curve + 1});
    }

    void addCover(const Cover& cover) { m_covers.push_back(cover); }

    // Those that lie on another one stay alone.
    void find(double tolerance, ZrArray<ZrDbObjectIdArray>& chains)
    {
        // forEachMeeting hands out meetings in this order, which decides who pairs with whom where
        // several ends meet. With the number as second key, ends at the same x have a fixed order
        // too.
        std::ranges::sort(m_ends, {}, [](const End& end) { return std::pair(end.point.x, end.number); });
        std::vector<bool> done = doubles(tolerance);
        for (std::size_t curve = 0; curve < m_ids.size(); ++curve)
            if (done[curve])
                chains.append({m_ids[curve]});
        if (givesUp())
            return;
        // Has to be built before follow marks more in done, because it takes what is marked now
        // for the doubles.
        const CoverSearch covers(*this, done, tolerance);
        // The end of a double could otherwise take the partner that the curve beneath it needs.
        // The rest stays sorted.
        std::erase_if(m_ends, [&](const End& end) { return done[end.number / 2]; });
        link(tolerance);
        const auto follow = [&](std::size_t end) { // from a free end, or any end of a ring
            std::vector<std::size_t> curves;
            while (end != none && !done[end / 2]) {
                done[end / 2] = true;
                curves.push_back(end / 2);
                // Crosses the curve and steps to the end that its far end meets. If end 1 of curve
                // 0 meets end 2 of curve 1, follow(0) takes curve 0, goes by m_partner[1] to 2,
                // takes curve 1 and stops, as m_partner[3] is none. A ring stops at its first
                // curve, done by then.
                end = m_partner[end ^ 1];
            }
            const bool isCovered = covers.holdOneFor(curves);
            ZrDbObjectIdArray chain;
            for (const std::size_t curve : curves)
                if (isCovered)
                    chains.append({m_ids[curve]});
                else
                    chain.append(m_ids[curve]);
            if (!isCovered)
                chains.append(chain);
        };
        // Open chains go first, from an end without a partner. The walk runs one way, so a start
        // in the middle would lose the curves behind it.
        for (std::size_t end = 0; end < m_partner.size() && !givesUp(); ++end)
            if (m_partner[end] == none && !done[end / 2])
                follow(end);
        // What is left has partners at both ends and so belongs to a ring, where it may begin
        // anywhere.
        for (std::size_t curve = 0; curve < m_ids.size() && !givesUp(); ++curve)
            if (!done[curve])
                follow(2 * curve);
    }

    zr::GivesUp wantsToStop;
    bool givesUp() const { return wantsToStop && wantsToStop(); }

private:
    static constexpr std::size_t none = static_cast<std::size_t>(-1);
    struct End {
        ZrGePoint3d point;
        std::size_t number; // twice that of the curve, and 1 for its end
    };

    // Finds what lies on one other curve as a whole, such as a piece of a side or the arcs of a circle.
    class CoverSearch
    {
    public:
        // The tree's boxes keep the order of m_covers, so the number given to a visit is an index
        // into that list.
        CoverSearch(const Chains& chains, const std::vector<bool>& isDouble, double tolerance)
            : m_chains(chains), m_tolerance(tolerance), m_tree(boxesOf(chains, tolerance))
        {
            for (std::size_t curve = 0; curve < isDouble.size(); ++curve)
                if (isDouble[curve])
                    m_doubles.push_back(chains.m_ids[curve]);
            std::ranges::sort(m_doubles);
        }

        bool holdOneFor(const std::vector<std::size_t>& chain) const
        {
            double length = 0;
            for (const std::size_t curve : chain)
                length += m_chains.m_courses[curve].length;
            const ZrGePoint3d& middle = m_chains.m_courses[chain.front()].middle;
            bool isHeld = false;
            m_tree.visit(zr::FlatBox::around({middle.x, middle.y}, {middle.x, middle.y}), [&](std::size_t i) {
                const Cover& cover = m_chains.m_covers[i];
                // The cheap tests come before liesOn, which opens the cover. Two half circles of
                // radius 1 add up to 6.283, the length of the full circle, and the factor just
                // below 1 lets them pass in spite of rounding. Without isPartOf a curve would be
                // found to lie on itself.
                isHeld = isHeld || (cover.length >= length * (1 - 1e-9) && !isPartOf(chain, cover.id) &&
                                    !std::ranges::binary_search(m_doubles, cover.id) &&
                                    std::ranges::all_of(chain, [&](std::size_t curve) {
                                        return m_chains.liesOn(curve, cover.id, m_tolerance);
                                    }));
            });
            return isHeld;
        }

    private:
        static std::vector<zr::FlatBox> boxesOf(const Chains& chains, double tolerance)
        {
            std::vector<zr::FlatBox> boxes;
            for (const Cover& cover : chains.m_covers) {
                boxes.push_back(cover.box);
                // The middle of a curve may lie beside its cover by the tolerance and must still
                // hit the box.
                boxes.back().swell(tolerance);
            }
            return boxes;
        }
        bool isPartOf(const std::vector<std::size_t>& chain, ZrDbObjectId id) const
        {
            return std::ranges::any_of(chain, [&](std::size_t curve) { return m_chains.m_ids[curve] == id; });
        }

        const Chains& m_chains;
        const double m_tolerance;
        const zr::BoxTree m_tree;
        std::vector<ZrDbObjectId> m_doubles; // sorted; they don't cover their originals
    };

    // Of two ends each, in their order. False: the first of them wants no more.
    template <class Visit> void forEachMeeting(double tolerance, const Visit& visit) const
    {
        std::vector<zr::FlatBox> places;
        for (const End& end : m_ends)
            places.push_back(zr::FlatBox::around({end.point.x, end.point.y}, {end.point.x, end.point.y}));
        const zr::BoxTree tree(std::move(places));
        std::vector<std::size_t> others;
        for (std::size_t i = 0; i < m_ends.size() && !givesUp(); ++i) {
            const End& end = m_ends[i];
            zr::FlatBox near = tree.box(i);
            near.swell(tolerance);
            others.clear();
            tree.visit(near, [&](std::size_t j) {
                // With j > i a pair comes up once, and the two ends of one curve are no meeting.
                // The boxes are flat, so ends at other heights turn up too until the distance in
                // space rules them out.
                if (j > i && end.number / 2 != m_ends[j].number / 2 &&
                    end.point.distanceTo(m_ends[j].point) <= tolerance)
                    others.push_back(j);
            });
            // Makes the outcome depend on the order of m_ends and not on how the tree is walked.
            std::ranges::sort(others);
            for (const std::size_t other : others)
                if (!visit(end.number, m_ends[other].number))
                    break;
        }
    }

    // Curves that lie on another one, whole or in part, would lead back to where that began.
    std::vector<bool> doubles(double tolerance) const
    {
        // Compares just those curves that share an end within the tolerance; a piece from the
        // middle of a longer line is left to CoverSearch.
        std::vector<bool> isDouble(m_ids.size());
        forEachMeeting(tolerance, [&](std::size_t a, std::size_t b) {
            constexpr double sameWay = 1e-3; // apart at a distance of 1; most meetings need no closer look
            // Both leave the common point the same way, to about 0.06 degrees. At a right-angled
            // corner the difference is 1.41, and liesOn needn't open anything.
            if ((wayFrom(a) - wayFrom(b)).length() < sameWay) {
                const auto [shorter, longer] = byLength(a / 2, b / 2);
                // The longer one mustn't be a double itself, so that of several copies one is left
                // to take part in chains.
                isDouble[shorter] =
                    isDouble[shorter] || (!isDouble[longer] && liesOn(shorter, m_ids[longer], tolerance));
            }
            return true;
        });
        return isDouble;
    }

    const ZrGeVector3d& wayFrom(std::size_t end) const
    {
        const Course& course = m_courses[end / 2];
        return end % 2 ? course.fromEnd : course.fromStart;
    }

    // Of two that are equally long the later one counts as the shorter.
    std::pair<std::size_t, std::size_t> byLength(std::size_t a, std::size_t b) const
    {
        // Fixes the order for curves of equal length. With curves 3 and 5 both 10 long this gives
        // (5, 3), whichever is named first, so 5 may become the double and 3 stays.
        const auto [earlier, later] = std::minmax(a, b);
        const double difference = m_courses[later].length - m_courses[earlier].length;
        const bool isLaterLonger = difference > 1e-9 * m_courses[later].length;
        return isLaterLonger ? std::pair(earlier, later) : std::pair(later, earlier);
    }

    bool liesOn(std::size_t shorter, ZrDbObjectId longer, double tolerance) const
    {
        // Three points decide. The middle one tells a chord from its arc, which share both ends:
        // over a half circle of radius 1 it lies 1 away. A curve that can't be opened holds
        // nothing.
        const ZrDbObjectPointer<ZrDbCurve> curve(longer);
        const Course& course = m_courses[shorter];
        return curve &&
               std::ranges::all_of(std::array{course.start, course.middle, course.end},
                                   [&](const ZrGePoint3d& point) {
                                       ZrGePoint3d closest;
                                       return curve->getClosestPointTo(point, closest) == Zorv::eOk &&
                                              point.distanceTo(closest) <= tolerance;
                                   });
    }

    // Each end gets one partner at most. Where more meet, the outline of a carton goes on past the fold that
    // ends there.
    void link(double tolerance)
    {
        m_partner.assign(2 * m_ids.size(), none);
        // Ends that look alike get the first choice, and the second pass pairs what is still free.
        // If there is one look throughout, the second pass alone gives the same result.
        if (std::ranges::adjacent_find(m_looks, std::ranges::not_equal_to()) != m_looks.end())
            link(tolerance, [&](std::size_t a, std::size_t b) { return m_looks[a / 2] == m_looks[b / 2]; });
        link(tolerance, [](std::size_t, std::size_t) { return true; });
    }
    template <class Fits> void link(double tolerance, const Fits& fits)
    {
        forEachMeeting(tolerance, [&](std::size_t a, std::size_t b) {
            if (m_partner[a] == none && m_partner[b] == none && fits(a, b)) {
                m_partner[a] = b;
                m_partner[b] = a;
            }
            return m_partner[a] == none;
        });
    }

    std::vector<ZrDbObjectId> m_ids;
    std::vector<Course> m_courses;
    std::vector<ZrDbCurveLook> m_looks;
    std::vector<Cover> m_covers;
    std::vector<End> m_ends;
    std::vector<std::size_t> m_partner;
};

// None: it is closed or endless.
std::optional<Chains::Course> courseOf(const ZrDbCurve& curve)
{
    Chains::Course course;
    double from = 0, to = 0;
    const bool isOpen = !curve.isClosed() && curve.getStartPoint(course.start) == Zorv::eOk &&
                        curve.getEndPoint(course.end) == Zorv::eOk &&
                        curve.paramRange(from, to) == Zorv::eOk &&
                        curve.pointAt((from + to) / 2, course.middle) == Zorv::eOk;
    if (!isOpen)
        return std::nullopt;
    // The ways are used just to look for doubles, so a curve without tangents still gets its
    // course.
    if (curve.tangentAt(from, course.fromStart) == Zorv::eOk &&
        curve.tangentAt(to, course.fromEnd) == Zorv::eOk) {
        course.fromStart = course.fromStart.normal();
        course.fromEnd = -course.fromEnd.normal();
    }
    std::ignore = curve.lengthAt(to, course.length);
    return course;
}

std::optional<Chains::Cover> coverOf(const ZrDbCurve& curve)
{
    Chains::Cover cover;
    cover.id = curve.objectId();
    ZrDbExtents extents;
    double from = 0, to = 0;
    if (curve.getGeomExtents(extents) != Zorv::eOk || !extents.isValid() ||
        curve.paramRange(from, to) != Zorv::eOk || curve.lengthAt(to, cover.length) != Zorv::eOk)
        return std::nullopt;
    const ZrGePoint3d low = extents.minPoint(), high = extents.maxPoint();
    cover.box = zr::FlatBox::around({low.x, low.y}, {high.x, high.y});
    return cover;
}

} // namespace

ZrDbCurveLook zrdbLookOf(const ZrDbEntity& curve)
{
    return {curve.layerId(), curve.linetypeId(), curve.color().entityColor()};
}

Zorv::ErrorStatus zrdbGetCurveChains(const ZrDbObjectIdArray& ids, const ZrGeTol& tol,
                                     ZrArray<ZrDbObjectIdArray>& chains, ZrDbObjectIdArray& alone,
                                     ZrDbObjectIdArray& others, const zr::GivesUp& givesUp)
{
    // The three lists are added to, not emptied first. When the work is given up, alone and others
    // may already hold some ids, while chains is untouched.
    Chains found;
    found.wantsToStop = givesUp;
    for (const ZrDbObjectId id : ids) {
        if (found.givesUp())
            return Zorv::eCancelled;
        const ZrDbObjectPointer<ZrDbEntity> entity(id);
        const ZrDbCurve* const curve = ZrDbCurve::cast(entity);
        if (const std::optional<Chains::Cover> cover = curve ? coverOf(*curve) : std::nullopt)
            found.addCover(*cover);
        if (const std::optional<Chains::Course> course = curve ? courseOf(*curve) : std::nullopt)
            found.add(id, *course, zrdbLookOf(*curve));
        else
            (curve ? alone : others).append(id);
    }
    ZrArray<ZrDbObjectIdArray> all;
    found.find(tol.equalPoint(), all);
    // find may break off halfway without saying so, hence the question before its result is used.
    if (found.givesUp())
        return Zorv::eCancelled;
    for (const ZrDbObjectIdArray& chain : all)
        if (chain.length() > 1)
            chains.append(chain);
        else
            alone.append(chain);
    return Zorv::eOk;
}

bool runAgainstEachOther(const ZrDbCurve& one, const ZrDbCurve& other)
{
    constexpr double near = 0.05; // of its length: joining may have bent it
    constexpr std::size_t places = 3;
    const bool isShorter = lengthOf(one) < lengthOf(other);
    const ZrDbCurve &shorter = isShorter ? one : other, &longer = isShorter ? other : one;
    double start = 0, end = 0;
    std::array<double, places> params{};
    if (shorter.paramRange(start, end) != Zorv::eOk)
        return false;
    // Takes the points at 1/4, 2/4 and 3/4 of the shorter curve's range. At the ends of a ring one
    // point would have two parameters.
    for (std::size_t i = 0; i < places; ++i) {
        ZrGePoint3d point, there;
        if (shorter.pointAt(std::lerp(start, end, (i + 1.) / (places + 1)), point) != Zorv::eOk ||
            longer.getClosestPointTo(point, there) != Zorv::eOk ||
            there.distanceTo(point) > near * lengthOf(shorter) ||
            longer.getParamAtPoint(there, params[i]) != Zorv::eOk)
            return false;
    }
    int stepsBack = 0; // a ring begins anew between two of them, whichever way it runs
    // Compares round in a circle, the last with the first. Parameters 1, 2, 3 step back once and
    // 3, 2, 1 twice. On a ring from 0 to 10, 9, 0.5, 1.5 still steps back once, and 1, 0, 9 twice.
    for (std::size_t i = 0; i < places; ++i)
        stepsBack += params[(i + 1) % places] < params[i];
    return stepsBack > 1;
}
