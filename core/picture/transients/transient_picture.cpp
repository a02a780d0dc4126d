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
#include "regeneration/polygon_output.h"
#include "regeneration/segment_output.h"
#include "regeneration/takers.h"
#include "spaceviews/ShadedCopies.h"
#include "viewports/generation_list.h"
#include "viewports/regen_marks.h"
#include "viewports/ZrViewport.h"

namespace
{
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

DrawingMode windowMode = kNoMode;

constexpr int wholeWindow = 0;

// Pixels have become places of the world on their way here.
std::vector<int> inPixels(const std::vector<ZrGePoint3d>& world)
{
    const ZrGeMatrix3d toPixels = toMatrix(mp).inverse();
    std::vector<int> xy;
    for (const ZrGePoint3d& point : world) {
        const ZrGePoint3d pixel = toPixels * point;
        for (const double place : {pixel.x, pixel.y})
            xy.push_back(static_cast<int>(std::floor(place + 0.5)));
    }
    return xy;
}

void takeForWindow(glineseg* world)
{
    const std::vector<int> xy = inPixels({world->from, world->to});
    const OutputLook& look = regenContext().traits().look();
    ZrDisplay::curDisplay()->AddVector(wholeWindow, xy[0], xy[1], xy[2], xy[3], look.colour, windowMode,
                                       look.line, VrelLineType::None, look.transparency);
}

void fillForWindow(const std::vector<ZrGePoint3d>& world)
{
    const std::vector<int> xy = inPixels(world);
    const OutputLook& look = regenContext().traits().look();
    ZrDisplay::curDisplay()->AddFillRegion(wholeWindow, static_cast<int>(world.size()), xy.data(),
                                           look.colour, windowMode, look.line, look.transparency);
}

// Lines and areas; all else would end up in the current viewport.
class WholeWindowScope
{
public:
    explicit WholeWindowScope(DrawingMode mode)
        : m_output(std::exchange(pwseg, takeForWindow)), m_mode(std::exchange(windowMode, mode)),
          m_areas(fillForWindow), m_others([](int, int, int, int, int) {})
    {
    }
    ~WholeWindowScope()
    {
        pwseg = m_output;
        windowMode = m_mode;
    }
    WholeWindowScope(const WholeWindowScope&) = delete;
    WholeWindowScope& operator=(const WholeWindowScope&) = delete;

private:
    decltype(pwseg) m_output;
    DrawingMode m_mode;
    PolygonTakerScope m_areas;
    VectorTakerScope m_others;
};

// They lie above all objects: no face hides them.
void drawIn(const std::vector<ZrViewport*>& viewports, ZrGiDrawable& drawable)
{
    std::vector<std::shared_ptr<ShownFaces>> faces;
    for (ZrViewport* const each : viewports)
        faces.push_back(std::exchange(each->regenMarks().faces, nullptr));
    const ZrScopeGuard putBack([&] {
        for (std::size_t i = 0; i < viewports.size(); ++i)
            viewports[i]->regenMarks().faces = faces[i];
    });
    const GenerationListScope seen(viewports);
    regenContext().draw(&drawable);
}
} // namespace

void drawTransient(ZrGiDrawable& drawable, DrawingMode mode, const TransientPlaces& places)
{
    const LooseGraphicsScope over(mode);
    std::vector<ZrViewport*> others = places.viewports;
    if (const auto* const preview = ZrDbEntity::cast(&drawable))
        drawShaded(others, mode, *preview, [&] { regenContext().draw(&drawable); });
    if (!others.empty())
        drawIn(others, drawable);
    if (places.sheet) {
        const SheetScope below(*places.sheet);
        drawIn({places.sheet}, drawable);
    }
    if (places.isWholeWindow && GetCurVP()) {
        const WholeWindowScope window(mode);
        drawIn({GetCurVP()}, drawable);
    }
}
