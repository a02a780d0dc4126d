#include "application/current_drawing.h"
#include "database/open_objects.h"
#include "database/ZrDbPartGripsPE.h"
#include "grips/private/SizeLine.h"
#include "requests/drawing_face.h"
#include "viewports/ZrViewport.h"

static std::vector<GripMeasure> measuresOf(const gripee& claim, unsigned mode)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(claim.ent);
    if (!entity || claim.index == gripee::wholeObject || (claim.data && claim.data->appData))
        return {};
    if (!claim.part.isNull()) {
        const ZrDbPartGripsPE* const known = ZrDbPartGripsPE::of(*entity);
        return known ? known->measures(*entity, claim.part, claim.index) : std::vector<GripMeasure>();
    }
    const auto* const known = ZrDbMultiModesGripPE::cast(entity->isA()->queryX(ZrDbMultiModesGripPE::desc()));
    ZrDbGripData data = claim.data ? *claim.data : ZrDbGripData();
    data.index = claim.index;
    return known ? known->measures(*entity, data, mode) : std::vector<GripMeasure>();
}

std::optional<SizeLine> SizeLine::of(const grip& held, unsigned mode)
{
    if (held.gripees.size() != 1)
        return {};
    const std::vector<GripMeasure> measures = measuresOf(held.gripees.front(), mode);
    const bool isSize = measures.size() == 1 && (measures[0].isRadius || measures[0].isOnLine) &&
                        !measures[0].from.isEqualTo(held.pt);
    return isSize ? std::optional(SizeLine(held.pt, measures[0])) : std::nullopt;
}

SizeLine::SizeLine(const ZrGePoint3d& at, const GripMeasure& measure)
    : m_at(at), m_measure(measure), m_way((at - measure.from).normal())
{
}

// Seen from where the user looks, the grip lies as near to the pointer as its line allows. A point of another
// object says how far: a face comes to lie flush with it.
ZrGePoint3d SizeLine::follow(const ZrGePoint3d& pointed, bool isSnapped) const
{
    const ZrViewport* const viewport = GetCurVP();
    if (!m_measure.isOnLine || !viewport)
        return pointed;
    constexpr double leastLength = 1e-3; // of a line that points at the viewer
    const ZrGeVector3d sight = sightThrough(*viewport, viewport->cvwtd(pointed)).towardsViewer;
    const ZrGeVector3d across = m_way - sight * m_way.dotProduct(sight);
    if (isSnapped)
        return m_at + m_way * (pointed - m_at).dotProduct(m_way);
    if (across.length() < leastLength)
        return m_at;
    return m_at + m_way * ((pointed - m_at).dotProduct(across) / across.dotProduct(across));
}

double SizeLine::measured(const ZrGePoint3d& pointed) const
{
    const ZrGePoint3d place = follow(pointed, false);
    return m_measure.isRadius ? m_measure.fromAt(place).distanceTo(place) : (place - m_at).dotProduct(m_way);
}

ZrGePoint3d SizeLine::typed(double distance) const
{
    if (m_measure.gripFor)
        return m_measure.gripFor(distance);
    return (m_measure.isRadius ? m_measure.from : m_at) + m_way * distance;
}
