/*
 * Registers the classes of the drawing interface at start-up and builds compound drawing calls out
 * of simpler ones. polyPolyline, worldLine and polypoint all end in a polyline method, so a
 * geometry that supplies this gets them as well. A true from polyline ends their loops at once and
 * goes back to the caller, while an empty list gives false. fillPolygon and backgroundColour are
 * helpers for those who draw.
 */
#include "gi/ZrGiContext.h"
#include "gi/ZrGiContextualColors2.h"
#include "gi/ZrGiDrawable.h"
#include "gi/ZrGiDrawableOverrule.h"
#include "gi/ZrGiFill.h"
#include "gi/ZrGiPolyline.h"
#include "gi/ZrGiViewport.h"
#include "gi/ZrGiWorldDraw.h"

ZR_RX_CLASS(ZrGiSubEntityTraits, L"ZrRxObject", nullptr)
ZR_RX_CLASS(ZrGiDrawableTraits, L"ZrGiSubEntityTraits", nullptr)
ZR_RX_CLASS(ZrGiGeometry, L"ZrRxObject", nullptr)
ZR_RX_CLASS(ZrGiWorldGeometry, L"ZrGiGeometry", nullptr)
ZR_RX_CLASS(ZrGiViewportGeometry, L"ZrGiGeometry", nullptr)
ZR_RX_CLASS(ZrGiCommonDraw, L"ZrRxObject", nullptr)
ZR_RX_CLASS(ZrGiWorldDraw, L"ZrGiCommonDraw", nullptr)
ZR_RX_CLASS(ZrGiViewportDraw, L"ZrGiCommonDraw", nullptr)
ZR_RX_CLASS(ZrGiViewport, L"ZrRxObject", nullptr)
ZR_RX_CLASS(ZrGiContextualColors2, L"ZrRxObject", nullptr)
ZR_RX_CLASS(ZrGiDrawable, L"ZrRxObject", nullptr)
ZR_RX_CLASS(ZrGiContext, L"ZrRxObject", nullptr)
ZR_RX_CLASS(ZrGiFill, L"ZrRxObject", nullptr)
ZR_RX_CLASS(ZrGiHatchPattern, L"ZrGiFill", nullptr)
ZR_RX_CLASS(ZrGiGradientFill, L"ZrGiFill", nullptr)

// Known before anybody asks: the classes of all layers above derive from these.
[[maybe_unused]] static const bool registered = [] {
    // Parents stand before the classes derived from them, as ZrGiGeometry does before
    // ZrGiWorldGeometry; a new class belongs after its parent.
    ZrGiSubEntityTraits::rxInit();
    ZrGiDrawableTraits::rxInit();
    ZrGiGeometry::rxInit();
    ZrGiWorldGeometry::rxInit();
    ZrGiViewportGeometry::rxInit();
    ZrGiCommonDraw::rxInit();
    ZrGiWorldDraw::rxInit();
    ZrGiViewportDraw::rxInit();
    ZrGiViewport::rxInit();
    ZrGiDrawable::rxInit();
    ZrGiDrawableOverrule::rxInit();
    ZrGiContext::rxInit();
    ZrGiFill::rxInit();
    ZrGiHatchPattern::rxInit();
    ZrGiGradientFill::rxInit();
    return true;
}();

// The default ignores the second argument and calls the overload that takes the weight alone.
void ZrGiSubEntityTraits::setLineWeight(ZrDb::LineWeight weight, char)
{
    setLineWeight(weight);
}

// For traits without plot styles of their own; the id is cleared so that the caller doesn't go on
// with an old one.
ZrDb::PlotStyleNameType ZrGiSubEntityTraits::getPlotStyleNameId(ZrDbObjectId& id) const
{
    id = {};
    return ZrDb::kPlotStyleByLayer;
}

bool ZrGiGeometry::polyPolyline(unsigned count, const ZrGiPolyline* polylines)
{
    for (unsigned i = 0; i < count; ++i)
        if (polyline(polylines[i]))
            return true;
    return false;
}

// The ends are in world coordinates but polyline expects those of the model, hence the transform.
bool ZrGiGeometry::worldLine(const ZrGePoint3d ends[2])
{
    ZrGeMatrix3d toModel;
    getWorldToModelTransform(toModel);
    const ZrGePoint3d here[2] = {toModel * ends[0], toModel * ends[1]};
    return polyline(2, here);
}

// Each point becomes a line of no length, with both ends in one place. Normals and markers may be
// null; a missing marker is passed as -1.
bool ZrGiGeometry::polypoint(unsigned count, const ZrGePoint3d* points, const ZrGeVector3d* normals,
                             const long long* markers)
{
    for (unsigned i = 0; i < count; ++i) {
        const ZrGePoint3d twice[2] = {points[i], points[i]};
        if (polyline(2, twice, normals ? normals + i : nullptr, markers ? markers[i] : -1))
            return true;
    }
    return false;
}

void fillPolygon(ZrGiWorldDraw& draw, unsigned count, const ZrGePoint3d* corners,
                 const ZrCmEntityColor& colour)
{
    // These traits also serve whatever is drawn next, so colour, fill type and flags are read
    // before the change and put back after the polygon. The flag is added to those already set,
    // which stay in force.
    ZrGiSubEntityTraits& traits = draw.subEntityTraits();
    const ZrCmEntityColor own = traits.trueColor();
    const ZrGiFillType fill = traits.fillType();
    const unsigned flags = traits.drawFlags();
    traits.setTrueColor(colour);
    traits.setFillType(kFilled);
    traits.setDrawFlags(flags | ZrGiDrawFlag::BehindOthers);
    draw.geometry().polygon(count, corners);
    traits.setDrawFlags(flags);
    traits.setFillType(fill);
    traits.setTrueColor(own);
}

// The first one of the palette is what lies behind the drawing.
ZrCmEntityColor backgroundColour()
{
    ZrCmEntityColor colour;
    // setColorIndex(0) would make this by block. Writing the word itself, 0xC3000000, keeps the
    // method by index with index 0.
    colour.setRGBM(std::uint32_t{ZrCm::kByIndex} << 24);
    return colour;
}
