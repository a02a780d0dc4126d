// Which curves touch end to end. Ends are sorted by X, so that only near ones are compared.
#include <algorithm>
#include <array>
#include <optional>
#include <tuple>
#include <utility>
#include <vector>

#include "database/curve_joining.h"
#include "database/open_objects.h"
#include "geometry/box_tree.h"

namespace
{

class Chains
{
public:
    struct Course {
        ZrGePoint3d start, middle, end;
        ZrGeVector3d fromStart, fromEnd; // the ways into the curve, as long as 1
        double length = 0;
        zr::FlatBox box; // seen from above
    };

    void add(ZrDbObjectId id, const Course& course)
    {
        const std::size_t curve = m_ids.size();
        m_ids.push_back(id);
        m_courses.push_back(course);
        m_ends.push_back({course.start, 2 * curve});
        m_ends.push_back({course.end, 2 * curve + 1});
    }

    // Returns how many lie on another one.
    int find(double tolerance, ZrArray<ZrDbObjectIdArray>& chains)
    {
        std::ranges::sort(m_ends, {}, [](const End& end) { return end.point.x; });
        std::vector<bool> done = doubles(tolerance);
        const auto doubled = static_cast<int>(std::ranges::count(done, true));
        for (std::size_t curve = 0; curve < m_ids.size(); ++curve)
            if (done[curve])
                chains.append({m_ids[curve]});
        std::erase_if(m_ends, [&](const End& end) { return done[end.number / 2]; });
        link(tolerance);
        const auto follow = [&](std::size_t end) { // from a free end, or any end of a ring
            ZrDbObjectIdArray chain;
            while (end != none && !done[end / 2]) {
                done[end / 2] = true;
                chain.append(m_ids[end / 2]);
                end = m_partner[end ^ 1];
            }
            chains.append(chain);
        };
        for (std::size_t end = 0; end < m_partner.size(); ++end)
            if (m_partner[end] == none && !done[end / 2])
                follow(end);
        for (std::size_t curve = 0; curve < m_ids.size(); ++curve)
            if (!done[curve])
                follow(2 * curve);
        return doubled;
    }

private:
    static constexpr std::size_t none = static_cast<std::size_t>(-1);
    struct End {
        ZrGePoint3d point;
        std::size_t number; // twice that of the curve, and 1 for its end
    };

    template <class Visit> void forEachMeeting(double tolerance, const Visit& visit) const
    {
        for (std::size_t i = 0; i < m_ends.size(); ++i)
            for (std::size_t j = i + 1;
                 j < m_ends.size() && m_ends[j].point.x - m_ends[i].point.x <= tolerance; ++j)
                if (m_ends[i].number / 2 != m_ends[j].number / 2 &&
                    m_ends[i].point.distanceTo(m_ends[j].point) <= tolerance &&
                    !visit(m_ends[i].number, m_ends[j].number))
                    break;
    }

    // Curves that lie on another one, whole or in part, would lead back to where that began.
    std::vector<bool> doubles(double tolerance) const
    {
        std::vector<bool> isDouble(m_ids.size());
        forEachMeeting(tolerance, [&](std::size_t a, std::size_t b) {
            constexpr double sameWay = 1e-3; // apart at a distance of 1; most meetings need no closer look
            if ((wayFrom(a) - wayFrom(b)).length() < sameWay) {
                const auto [shorter, longer] = byLength(a / 2, b / 2);
                isDouble[shorter] =
                    isDouble[shorter] || (!isDouble[longer] && liesOn(shorter, longer, tolerance));
            }
            return true;
        });
        findWithinOthers(tolerance, isDouble);
        return isDouble;
    }

    // Pieces that lie in the middle of a longer curve have no end in common with it.
    void findWithinOthers(double tolerance, std::vector<bool>& isDouble) const
    {
        std::vector<zr::FlatBox> boxes;
        for (const Course& course : m_courses) {
            boxes.push_back(course.box);
            boxes.back().swell(tolerance);
        }
        const zr::BoxTree tree(std::move(boxes));
        for (std::size_t curve = 0; curve < m_ids.size(); ++curve) {
            const Course& course = m_courses[curve];
            if (isDouble[curve] || course.length <= 3 * tolerance)
                continue;
            const ZrGePoint2d middle(course.middle.x, course.middle.y);
            tree.visit(zr::FlatBox::around(middle, middle), [&](std::size_t other) {
                isDouble[curve] = isDouble[curve] ||
                                  (other != curve && !isDouble[other] &&
                                   byLength(curve, other).first == curve && liesOn(curve, other, tolerance));
            });
        }
    }

    const ZrGeVector3d& wayFrom(std::size_t end) const
    {
        const Course& course = m_courses[end / 2];
        return end % 2 ? course.fromEnd : course.fromStart;
    }

    // Of two that are equally long the later one counts as the shorter.
    std::pair<std::size_t, std::size_t> byLength(std::size_t a, std::size_t b) const
    {
        const auto [earlier, later] = std::minmax(a, b);
        const double difference = m_courses[later].length - m_courses[earlier].length;
        const bool isLaterLonger = difference > 1e-9 * m_courses[later].length;
        return isLaterLonger ? std::pair(earlier, later) : std::pair(later, earlier);
    }

    bool liesOn(std::size_t shorter, std::size_t longer, double tolerance) const
    {
        const ZrDbObjectPointer<ZrDbCurve> curve(m_ids[longer]);
        const Course& course = m_courses[shorter];
        return curve &&
               std::ranges::all_of(std::array{course.start, course.middle, course.end},
                                   [&](const ZrGePoint3d& point) {
                                       ZrGePoint3d closest;
                                       return curve->getClosestPointTo(point, closest) == Zorv::eOk &&
                                              point.distanceTo(closest) <= tolerance;
                                   });
    }

    // Each end gets one partner at most; where more meet, the first two go on.
    void link(double tolerance)
    {
        m_partner.assign(2 * m_ids.size(), none);
        forEachMeeting(tolerance, [&](std::size_t a, std::size_t b) {
            if (m_partner[a] == none && m_partner[b] == none) {
                m_partner[a] = b;
                m_partner[b] = a;
            }
            return m_partner[a] == none;
        });
    }

    std::vector<ZrDbObjectId> m_ids;
    std::vector<Course> m_courses;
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
    if (curve.tangentAt(from, course.fromStart) == Zorv::eOk &&
        curve.tangentAt(to, course.fromEnd) == Zorv::eOk) {
        course.fromStart = course.fromStart.normal();
        course.fromEnd = -course.fromEnd.normal();
    }
    std::ignore = curve.lengthAt(to, course.length);
    if (ZrDbExtents extents; curve.getGeomExtents(extents) == Zorv::eOk && extents.isValid()) {
        const ZrGePoint3d low = extents.minPoint(), high = extents.maxPoint();
        course.box = zr::FlatBox::around({low.x, low.y}, {high.x, high.y});
    }
    return course;
}

} // namespace

Zorv::ErrorStatus zrdbGetCurveChains(const ZrDbObjectIdArray& ids, const ZrGeTol& tol,
                                     ZrArray<ZrDbObjectIdArray>& chains, ZrDbObjectIdArray& alone,
                                     ZrDbObjectIdArray& others, int* lieOnAnother)
{
    Chains found;
    for (const ZrDbObjectId id : ids) {
        const ZrDbObjectPointer<ZrDbEntity> entity(id);
        const ZrDbCurve* const curve = ZrDbCurve::cast(entity);
        if (!curve)
            others.append(id);
        else if (const std::optional<Chains::Course> course = courseOf(*curve))
            found.add(id, *course);
        else
            alone.append(id);
    }
    ZrArray<ZrDbObjectIdArray> all;
    const int doubled = found.find(tol.equalPoint(), all);
    if (lieOnAnother)
        *lieOnAnother = doubled;
    for (const ZrDbObjectIdArray& chain : all)
        if (chain.length() > 1)
            chains.append(chain);
        else
            alone.append(chain);
    return Zorv::eOk;
}
