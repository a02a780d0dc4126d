/*
 * Draws a transient in up to three passes: in the listed viewports, on the sheet, and over the
 * whole window. Each pass sends the drawable through the regeneration context with its own list of
 * viewports. What a pass changes in shared state, such as the sheet's index or the line output, is
 * put back by a scope object when the pass ends.
 */
#include "gizmos/private/transient_picture.h"

#include <cmath>

#include "application/current_drawing.h"
#include "display/ZrDisplay.h"
#include "drawcontext/ZrGiContextImp.h"
#include "drawcontext/ZrGiSubEntityTraitsImp.h"
#include "geometry/classic_transforms.h"
#include "regeneration/segment_output.h"
#include "regeneration/takers.h"
#include "viewports/generation_list.h"
#include "viewports/ZrViewport.h"

namespace
{
// Lends the viewport kSheetIndex for one pass. The old index is read in the initializer list,
// before the body replaces it.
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

// takeForWindow is called through a plain function pointer and can't be handed the mode, so it
// waits here.
DrawingMode windowMode = kNoMode;

// Pixels have become places of the world on their way here.
void takeForWindow(glineseg* world)
{
    constexpr int wholeWindow = 0;
    const ZrGeMatrix3d toPixels = toMatrix(mp).inverse();
    const ZrGePoint3d from = toPixels * world->from, to = toPixels * world->to;
    // Rounds to the nearest pixel on both sides of zero: 2.6 gives 3 and -0.7 gives -1, where a
    // bare cast would give 2 and 0.
    const auto pixel = [](double place) { return static_cast<int>(std::floor(place + 0.5)); };
    const OutputLook& look = regenContext().traits().look();
    ZrDisplay::curDisplay()->AddVector(wholeWindow, pixel(from.x), pixel(from.y), pixel(to.x), pixel(to.y),
                                       look.colour, windowMode, look.line, VrelLineType::None,
                                       look.transparency);
}

// All that isn't a line would end up in the current viewport.
class WholeWindowScope
{
public:
    // The old output and mode are kept as they are replaced, so a scope within another gives back
    // what the outer one had set.
    explicit WholeWindowScope(DrawingMode mode)
        : m_output(std::exchange(pwseg, takeForWindow)), m_mode(std::exchange(windowMode, mode)),
          m_others([](int, int, int, int, int) {})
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
    VectorTakerScope m_others;
};

void drawIn(const std::vector<ZrViewport*>& viewports, ZrGiDrawable& drawable)
{
    const GenerationListScope seen(viewports);
    regenContext().draw(&drawable);
}
} // namespace

void drawTransient(ZrGiDrawable& drawable, DrawingMode mode, const TransientPlaces& places)
{
    const LooseGraphicsScope over(mode);
    if (!places.viewports.empty())
        drawIn(places.viewports, drawable);
    if (places.sheet) {
        const SheetScope below(*places.sheet);
        drawIn({places.sheet}, drawable);
    }
    // This pass draws through the current viewport, so it is left out when there is none.
    if (places.isWholeWindow && GetCurVP()) {
        const WholeWindowScope window(mode);
        drawIn({GetCurVP()}, drawable);
    }
}
