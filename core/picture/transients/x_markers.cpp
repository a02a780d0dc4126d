/*
 * Shows a cross, if wanted with a circle, for as long as its XmarkId lives. The constructor shows
 * it, and the free functions manage it through the caller's pointer: making a marker first deletes
 * the one held there. Drawing happens per viewport, in units that a stack of transforms carries to
 * the place and size.
 */
#include "transients/x_markers.h"

#include <utility>

#include "base/old_globals.h"
#include "gi/ZrGiGeometry.h"
#include "gi/ZrGiSubEntityTraits.h"
#include "gi/ZrGiWorldDraw.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

XmarkId::XmarkId(const ZrGePoint3d& place, unsigned short colour, double size, double circleFactor)
    : m_place(place), m_colour(colour), m_size(size), m_circleFactor(circleFactor)
{
    // Comes last, as drawing and the choice of viewports rely on the finished object.
    show();
}

std::vector<int> XmarkId::viewportNumbers() const
{
    std::vector<int> numbers;
    // The first viewport of the list decides which space counts; an empty list gives no numbers.
    for (const ZrViewport* each = windlist; each; each = each->next())
        if (each->isPaperspace() == windlist->isPaperspace())
            numbers.push_back(each->windowNumber());
    return numbers;
}

void XmarkId::viewportDraw(ZrGiViewportDraw* draw)
{
    const ZrGePoint3d rising[] = {{-1, -1, 0}, {1, 1, 0}}, falling[] = {{-1, 1, 0}, {1, -1, 0}};
    ZrGiViewportGeometry& geometry = draw->geometry();
    draw->subEntityTraits().setColor(m_colour);
    // From here on the middle of the cross is the origin and one unit is m_size. The three pushes
    // need the three pops below.
    geometry.pushPositionTransform(kPositionInWorld, m_place);
    geometry.pushPositionTransform(kPositionBesideOrigin, ZrGePoint3d());
    geometry.pushScaleTransform(kScaleOfViewport, ZrGePoint2d(m_size, m_size));
    geometry.polyline(2, rising);
    geometry.polyline(2, falling);
    if (m_circleFactor > 0)
        geometry.circle(ZrGePoint3d(), 2 * m_circleFactor, ZrGeVector3d::kZAxis);
    for (int i = 0; i < 3; ++i)
        geometry.popModelTransform();
}

void XmarkWithCircle(double x, double y, double z, XmarkId** marker, int colour, double size,
                     float circleFactor)
{
    Xemark(marker);
    if (marker && windlist)
        *marker = new XmarkId({x, y, z}, static_cast<unsigned short>(colour), size, circleFactor);
}

void Xemark(XmarkId** marker)
{
    if (marker)
        delete std::exchange(*marker, nullptr);
}
