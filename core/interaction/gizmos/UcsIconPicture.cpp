#include "gizmos/UcsIconPicture.h"

#include "application/current_drawing.h"
#include "viewaids/icon_bits.h"
#include "viewaids/UcsIconTransient.h"

void UcsIconPicture::viewportDraw(ZrGiViewportDraw* draw)
{
    IconView view = iconViewOf(*GetCurVP(), ucs);
    view.place = IconView::AtOrigin;
    ZrGiViewportGeometry& geometry = draw->geometry();
    geometry.pushPositionTransform(kPositionOnScreen, ZrGePoint2d());
    drawIconStrokes(iconFigure(view, {}).strokes, geometry, draw->subEntityTraits());
    geometry.popModelTransform();
}
