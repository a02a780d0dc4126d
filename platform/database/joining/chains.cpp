// Which curves touch end to end. Ends are sorted by X, so that only near ones are compared.
#include <algorithm>
#include <vector>

#include "database/curve_joining.h"
#include "database/open_objects.h"

namespace
{

class Chains
{
public:
    void add(ZrDbObjectId id, const ZrGePoint3d& start, const ZrGePoint3d& middle, const ZrGePoint3d& end)
    {
        const std::size_t curve = m_ids.size();
        m_ids.push_back(id);
        m_middles.push_back(middle);
        m_ends.push_back({start, 2 * curve});
        m_ends.push_back({end, 2 * curve + 1});
    }

    void find(double tolerance, ZrArray<ZrDbObjectIdArray>& chains)
    {
        std::ranges::sort(m_ends, {}, [](const End& end) { return end.point.x; });
        std::vector<bool> done = doubles(tolerance);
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

    // Curves that lie on an earlier one would lead back to where it began.
    std::vector<bool> doubles(double tolerance) const
    {
        std::vector<ZrGePoint3d> places(2 * m_ids.size());
        for (const End& end : m_ends)
            places[end.number] = end.point;
        std::vector<bool> isDouble(m_ids.size());
        forEachMeeting(tolerance, [&](std::size_t a, std::size_t b) {
            if (places[a ^ 1].distanceTo(places[b ^ 1]) <= tolerance &&
                m_middles[a / 2].distanceTo(m_middles[b / 2]) <= tolerance)
                isDouble[std::max(a, b) / 2] = true;
            return true;
        });
        return isDouble;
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
    std::vector<ZrGePoint3d> m_middles;
    std::vector<End> m_ends;
    std::vector<std::size_t> m_partner;
};

} // namespace

Zorv::ErrorStatus zrdbGetCurveChains(const ZrDbObjectIdArray& ids, const ZrGeTol& tol,
                                     ZrArray<ZrDbObjectIdArray>& chains, ZrDbObjectIdArray& alone,
                                     ZrDbObjectIdArray& others)
{
    Chains found;
    for (const ZrDbObjectId id : ids) {
        const ZrDbObjectPointer<ZrDbEntity> entity(id);
        const ZrDbCurve* const curve = ZrDbCurve::cast(entity);
        ZrGePoint3d start, middle, end;
        double from = 0, to = 0;
        if (!curve)
            others.append(id);
        else if (curve->isClosed() || curve->getStartPoint(start) != Zorv::eOk ||
                 curve->getEndPoint(end) != Zorv::eOk || curve->paramRange(from, to) != Zorv::eOk ||
                 curve->pointAt((from + to) / 2, middle) != Zorv::eOk)
            alone.append(id);
        else
            found.add(id, start, middle, end);
    }
    ZrArray<ZrDbObjectIdArray> all;
    found.find(tol.equalPoint(), all);
    for (const ZrDbObjectIdArray& chain : all)
        if (chain.length() > 1)
            chains.append(chain);
        else
            alone.append(chain);
    return Zorv::eOk;
}
