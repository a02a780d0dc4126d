/*
 * Wraps a coordinate system in a drawable that shows its icon, which drawIcon() draws anew for
 * each viewport.
 */
#include "modules/views/view_icon.h"

#include "gi/ZrGiDrawable.h"
#include "viewaids/icon_bits.h"

namespace
{
class ViewIcon final : public ZrGiDrawable
{
public:
    ViewIcon(const UcsData& ucs, bool atOrigin)
        : m_ucs(ucs), m_place(atOrigin ? IconView::AtOriginIfSeen : IconView::InCorner)
    {
    }

protected:
    bool subWorldDraw(ZrGiWorldDraw*) override { return false; }
    void subViewportDraw(ZrGiViewportDraw* draw) override { drawIcon(m_ucs, m_place, *draw); }

private:
    // A copy, so the icon doesn't follow later changes to the values it was made from; a new
    // position needs a new icon.
    const UcsData m_ucs;
    const IconView::Place m_place;
};
} // namespace

int zrgsiMakeIcon(ZrGsView*, const ZrGePoint3d& origin, const ZrGeVector3d& xAxis, const ZrGeVector3d& yAxis,
                  const ZrGeVector3d& zAxis, bool atOrigin, ZrGiDrawable*& icon)
{
    // Just the origin and axes are filled in; other fields keep their initial values.
    UcsData ucs;
    ucs.origin = origin;
    ucs.xAxis = xAxis;
    ucs.yAxis = yAxis;
    ucs.zAxis = zAxis;
    icon = new ViewIcon(ucs, atOrigin);
    return 0;
}
