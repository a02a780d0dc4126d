#include "application/current_drawing.h"
#include "database/open_objects.h"
#include "database/ZrDbPartGripsPE.h"
#include "grips/private/SizeLine.h"
#include "requests/drawing_face.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"

static std::vector<GripMeasure> measuresOf(const gripee& claim)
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
    return known ? known->measures(*entity, data, 0) : std::vector<GripMeasure>();
}

std::optional<SizeLine> SizeLine::of(const grip& held)
{
    if (held.gripees.size() != 1)
        return {};
    const std::vector<GripMeasure> measures = measuresOf(held.gripees.front());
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
ZrGePoint3d SizeLine::follow(const ZrGePoint3d& pointed, bool isSnapped)
{
    const ZrViewport* const viewport = GetCurVP();
    if (!m_measure.isOnLine || !viewport)
        return pointed;
    constexpr double leastLength = 1e-3; // of a line that points at the viewer
    constexpr double still = 5;          // pixels round the place where the square was clicked
    const ZrGeVector3d sight = sightThrough(*viewport, viewport->cvwtd(pointed)).towardsViewer;
    const ZrGeVector3d across = m_way - sight * m_way.dotProduct(sight);
    const bool liesFlush = isSnapped && !m_measure.isRadius;
    if (!liesFlush && across.length() < leastLength)
        return m_at;
    const double distance = liesFlush ? (pointed - m_at).dotProduct(m_way)
                                      : (pointed - m_at).dotProduct(across) / across.dotProduct(across);
    m_isInwards = distance * across.length() < -still * viewport->scale().displayPerPixel;
    return m_at + m_way * distance;
}

double SizeLine::measured(const ZrGePoint3d& pointed) const
{
    return (m_measure.isRadius ? m_measure.from : m_at).distanceTo(SizeLine(*this).follow(pointed, false));
}

ZrGePoint3d SizeLine::typed(double distance) const
{
    return m_measure.isRadius ? m_measure.from + m_way * distance
                              : m_at + m_way * (m_isInwards ? -distance : distance);
}
