/*
 * Keeps one compound transient for each document and viewport number, and fills it with polygons
 * and polylines. getTransientForCurVP finds or makes the compound of the current document, the two
 * Add functions give it children, and deleteTransientForCurVP drops it. The map owns the
 * compounds, so a returned pointer is good until its entry is erased.
 */
#include "modules/transients/viewport_compounds.h"

#include "display/ZrRgDisplay.h"
#include "modules/transients/transient_services.h"
#include "transients/transient_calls.h"

ZrCompoundTransient* getTransientForCurVP(short viewport, ViewportCompounds& all, bool create,
                                          const ZrRxClass* kind)
{
    const ZrRgDoc* const document = curZrRgDoc();
    if (const auto ofDocument = all.find(document); ofDocument != all.end())
        if (const auto found = ofDocument->second.find(viewport); found != ofDocument->second.end())
            return found->second.get();
    if (!create || !document)
        return nullptr;
    // `made` owns the new object until the cast has proved it a compound; if it is of another
    // class, it is destroyed on return and the map stays unchanged.
    std::unique_ptr<ZrRxObject> made(kind ? kind->create() : new ZrCompoundTransient);
    ZrCompoundTransient* const compound = ZrCompoundTransient::cast(made.get());
    if (!compound)
        return nullptr;
    made.release();
    all[document][viewport].reset(compound);
    return compound;
}

void deleteTransientForCurVP(short viewport, ViewportCompounds& all)
{
    const auto ofDocument = all.find(curZrRgDoc());
    if (ofDocument == all.end())
        return;
    ofDocument->second.erase(viewport);
    // The document's own map goes with its last compound, so no empty entries stay under its key.
    if (ofDocument->second.empty())
        all.erase(ofDocument);
}

void AddPolygonToTransient(ZrCompoundTransient* compound, const spolygon& polygon, ComplexColor colour,
                           double opacity)
{
    if (!compound)
        return;
    // A negative count becomes 0 first, because the cast to size_t would turn it into a huge size.
    TransientPoints corners(static_cast<std::size_t>(std::max<int>(polygon.count, 0)));
    for (std::size_t i = 0; i < corners.size(); ++i)
        CvtLgToPx(polygon.points[i][0], polygon.points[i][1], corners[i]);
    ZrCmEntityColor ink;
    ink.setRGBM(colour.word);
    ZrCmTransparency transparency;
    transparency.setAlphaPercent(opacity);
    compound->addChildTransient(
        std::make_unique<ZrDcPolygonTransient>(std::move(corners), ink, transparency));
}

void AddPolylineToTransient(ZrCompoundTransient* compound, int count, const ZrGePoint3d* points,
                            unsigned colour, int linePattern)
{
    if (!compound)
        return;
    // The cast keeps the low 8 bits after the shift: 0xFF8040 gives red 255, green 128 and blue
    // 64, and a fourth byte above them is dropped.
    const auto part = [colour](int shift) { return static_cast<std::uint8_t>(colour >> shift); };
    compound->addChildTransient(
        std::make_unique<ZrPolylineTransient>(TransientPoints(points, points + std::max(count, 0)),
                                              ZrCmEntityColor(part(16), part(8), part(0)), linePattern));
}
