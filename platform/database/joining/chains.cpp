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
    void add(ZrDbObjectId id, const ZrGePoint3d& start, const ZrGePoint3d& end)
    {
        const std::size_t curve = m_ids.size();
        m_ids.push_back(id);
        m_ends.push_back({start, 2 * curve});
        m_ends.push_back({end, 2 * curve + 1});
    }

    void find(double tolerance, ZrArray<ZrDbObjectIdArray>& chains)
    {
        link(tolerance);
        std::vector<bool> done(m_ids.size());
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

    // Each end gets one partner at most; where more meet, the first two go on.
    void link(double tolerance)
    {
        m_partner.assign(m_ends.size(), none);
        std::sort(m_ends.begin(), m_ends.end(),
                  [](const End& a, const End& b) { return a.point.x < b.point.x; });
        for (std::size_t i = 0; i < m_ends.size(); ++i)
            for (std::size_t j = i + 1; j < m_ends.size() && m_partner[m_ends[i].number] == none &&
                                        m_ends[j].point.x - m_ends[i].point.x <= tolerance;
                 ++j) {
                const std::size_t a = m_ends[i].number, b = m_ends[j].number;
                if (m_partner[b] == none && a / 2 != b / 2 &&
                    m_ends[i].point.distanceTo(m_ends[j].point) <= tolerance) {
                    m_partner[a] = b;
                    m_partner[b] = a;
                }
            }
    }

    std::vector<ZrDbObjectId> m_ids;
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
        ZrGePoint3d start, end;
        if (!curve)
            others.append(id);
        else if (curve->isClosed() || curve->getStartPoint(start) != Zorv::eOk ||
                 curve->getEndPoint(end) != Zorv::eOk)
            alone.append(id);
        else
            found.add(id, start, end);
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
