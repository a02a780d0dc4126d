/*
 * Draws one transient into up to three kinds of places: viewports, the sheet and the window as a
 * whole. Each kind ends in drawIn, which prepares the viewports, lets a context draw and then
 * undoes the preparation. For the whole window the context is given a WindowOutput, which turns
 * world coordinates back into pixels and hands them to the display. The places don't exclude each
 * other, so one call may draw the same drawable several times.
 */
#include "transients/private/transient_picture.h"

#include <cmath>
#include <utility>

#include "application/current_drawing.h"
#include "base/ZrScopeGuard.h"
#include "database/ZrDbEntity.h"
#include "display/ZrDisplay.h"
#include "drawcontext/ZrGiContextImp.h"
#include "drawcontext/ZrGiSubEntityTraitsImp.h"
#include "geometry/classic_transforms.h"
#include "geometry/edge_records.h"
#include "regeneration/Output.h"
#include "spaceviews/ShadedCopies.h"
#include "viewports/generation_list.h"
#include "viewports/regen_marks.h"
#include "viewports/ZrViewport.h"

namespace
{
// Restores the old index when it goes, also after an exception. A copy would restore it a second
// time, so there is none.
class SheetScope
{
public:
    explicit SheetScope(ZrViewport& sheet) : m_sheet(sheet), m_index(sheet.index())
    {
        m_sheet.setIndex(ZrDisplay::kSheetIndex);
    }
    ~SheetScope() { m_sheet.setIndex(m_index); }
    SheetScope(const SheetScope&) = delete;
    SheetScope& operator=(const SheetScope&) = delete;

private:
    ZrViewport& m_sheet;
    const int m_index;
};

constexpr int wholeWindow = 0;

// Pixels have become places of the world on their way here.
std::vector<int> inPixels(const std::vector<ZrGePoint3d>& world)
{
    const ZrGeMatrix3d toPixels = toMatrix(mp).inverse();
    std::vector<int> xy;
    for (const ZrGePoint3d& point : world) {
        const ZrGePoint3d pixel = toPixels * point;
        // Rounds to the nearest pixel on both sides of zero: -2.7 becomes -3, where the cast alone
        // would give -2. Each point adds x and then y.
        for (const double place : {pixel.x, pixel.y})
            xy.push_back(static_cast<int>(std::floor(place + 0.5)));
    }
    return xy;
}

// The window's own pixels, and no viewport.
class WindowOutput : public Output
{
public:
    explicit WindowOutput(DrawingMode mode) : context({.mode = mode, .output = this}), m_mode(mode) {}

    ZrGiContextImp context;

    void line(const glineseg& world) override
    {
        const std::vector<int> xy = inPixels({world.from, world.to});
        const OutputLook& look = context.traits().look();
        ZrDisplay::curDisplay()->AddVector(wholeWindow, xy[0], xy[1], xy[2], xy[3], look.colour, m_mode,
                                           look.line, VrelLineType::None, look.transparency);
    }
    void face(const std::vector<ZrGePoint3d>& world) override
    {
        const std::vector<int> xy = inPixels(world);
        const OutputLook& look = context.traits().look();
        // The count is of points, while xy holds two numbers for each of them.
        ZrDisplay::curDisplay()->AddFillRegion(wholeWindow, static_cast<int>(world.size()), xy.data(),
                                               look.colour, m_mode, look.line, look.transparency);
    }

private:
    const DrawingMode m_mode;
};

// They lie above all objects: no face hides them.
void drawIn(const std::vector<ZrViewport*>& viewports, ZrGiDrawable& drawable, ZrGiContextImp& context)
{
    // The faces are taken out of the viewports while drawing goes on. The guard puts them back by
    // index, even if the drawing throws, so the list of viewports must not change until then.
    std::vector<std::shared_ptr<ShownFaces>> faces;
    for (ZrViewport* const each : viewports)
        faces.push_back(std::exchange(each->regenMarks().faces, nullptr));
    const ZrScopeGuard putBack([&] {
        for (std::size_t i = 0; i < viewports.size(); ++i)
            viewports[i]->regenMarks().faces = faces[i];
    });
    const GenerationListScope seen(viewports);
    context.draw(&drawable);
}
} // namespace

void drawTransient(ZrGiDrawable& drawable, DrawingMode mode, const TransientPlaces& places)
{
    ZrGiContextImp over({.mode = mode});
    // A copy, so that places stays as it was. Only viewports that are still in it after drawShaded
    // are drawn by drawIn.
    std::vector<ZrViewport*> others = places.viewports;
    if (const auto* const preview = ZrDbEntity::cast(&drawable))
        drawShaded(others, mode, *preview, [&](ZrGiContextImp& context) { context.draw(&drawable); });
    if (!others.empty())
        drawIn(others, drawable, over);
    if (places.sheet) {
        const SheetScope below(*places.sheet);
        drawIn({places.sheet}, drawable, over);
    }
    // drawIn reaches into the marks of the viewport it gets, so without a current one the window
    // is left out.
    if (places.isWholeWindow && GetCurVP()) {
        WindowOutput window(mode);
        drawIn({GetCurVP()}, drawable, window.context);
    }
}
