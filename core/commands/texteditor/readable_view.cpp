/*
 * Makes the letters of an open text readable, either by showing them elsewhere than they lie or by
 * moving the view. If MTEXTFIXED is 2, readablePlace gives a matrix that turns and scales the
 * letters to suit the screen, and wayIntoWindow the shift that brings them into the window.
 * Otherwise ViewOnText may zoom to the text as it is constructed. It keeps the view from before
 * and its own last one, and its destructor goes back unless the view has been changed by others
 * since.
 */
#include "texteditor/readable_view.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "application/current_drawing.h"
#include "display/pixel_conversions.h"
#include "texteditor/IPE_Editor.h"
#include "variables/system_variables.h"
#include "viewports/view_history.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"
#include "window/locked_viewport.h"

namespace
{
constexpr double steepest = 0.70710678; // cosine of the greatest angle at which texts are read
constexpr double heightsShown = 24;     // of the text, in a view that went to it

bool showsReadable() // and not where and as they lie
{
    constexpr int readable = 2;
    return getSysVarInt(L"MTEXTFIXED") == readable;
}

struct Screen { // its axes in the world, 1 long
    ZrGeVector3d x, y, z;

    explicit Screen(const ZrViewport& viewport)
        : x(viewport.cvdtwv({1, 0, 0}).normal()), y(viewport.cvdtwv({0, 1, 0}).normal()),
          z(viewport.cvdtwv({0, 0, 1}).normal())
    {
    }
};

double heightOf(const IPE_Editor& editor)
{
    // The first letter speaks for the whole text, so there must be at least one entry in places.
    return editor.letters().places.front().look.height;
}
} // namespace

// From the first letter to the last, however wide their column is.
static std::pair<double, double> widthOfLetters(const IPE_Editor& editor)
{
    double left = INFINITY, right = -INFINITY;
    for (const zr::LetterPlace& place : editor.letters().places) {
        left = std::min(left, place.start.x);
        right = std::max(right, place.start.x + place.width);
    }
    return {left, right};
}

static ZrGePoint3d middleOf(const IPE_Editor& editor)
{
    const TextEditor::Column all = editor.extent();
    const auto [left, right] = widthOfLetters(editor);
    return editor.letters().at({(left + right) / 2, (all.top + all.bottom) / 2});
}

ZrGeMatrix3d readablePlace(const IPE_Editor& editor)
{
    constexpr double least = 6, wanted = 12, border = 16; // pixels
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport || !showsReadable())
        return {};
    const Screen screen(*viewport);
    const zr::PlacedLetters& letters = editor.letters();
    const ZrGeVector3d normal = letters.x.crossProduct(letters.y);
    // Letters 2.5 high at 0.5 units to a pixel have 5 pixels, fewer than the least of 6, so the
    // factor becomes 12 / 5 = 2.4. Letters too high for the viewport shrink to 12 pixels in the
    // same way.
    const double pixel = viewport->scale().displayPerPixel, pixels = heightOf(editor) / pixel;
    const bool isLegible = pixels >= least && pixels <= viewport->pixelHeight() - border;
    const bool isFacing = normal.dotProduct(screen.z) >= steepest;
    if (isLegible && isFacing && letters.x.dotProduct(screen.x) >= steepest)
        return {};
    const double factor = isLegible ? 1 : wanted / pixels;
    // A turned text stays where it lies, and doesn't cover its neighbours.
    const ZrGePoint3d pivot = isLegible && isFacing ? middleOf(editor) : letters.origin;
    return ZrGeMatrix3d::alignCoordSys(pivot, letters.x, letters.y, normal, pivot, screen.x * factor,
                                       screen.y * factor, screen.z * factor);
}

ZrGeVector3d wayIntoWindow(const IPE_Editor& editor)
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport || !showsReadable())
        return {};
    double low[] = {INFINITY, INFINITY}, high[] = {-INFINITY, -INFINITY};
    for (const ZrGePoint3d& corner : editor.corners()) {
        const ZrGePoint3d display = viewport->cvwtd(corner);
        const double place[] = {display.x, display.y};
        for (int i = 0; i < 2; ++i) {
            low[i] = std::min(low[i], place[i]);
            high[i] = std::max(high[i], place[i]);
        }
    }
    int left, bottom, right, top;
    viewport->windowBounds(left, bottom, right, top);
    const ZrGePoint2d first = viewport->pixelToDisplay({left, bottom}),
                      last = viewport->pixelToDisplay({right, top});
    // The shift along one axis. In a window from 0 to 100, a text from 90 to 110 goes by -10. One
    // from 10 to 150 is too long and goes by -10 too, to fill the window; one from -20 to 150
    // covers it already and stays.
    const auto way = [](double from, double to, double least, double greatest) {
        const double up = least - from, down = greatest - to; // what is too long shows no gap
        return to - from > greatest - least ? (up < 0     ? up
                                               : down > 0 ? down
                                                          : 0)
               : up > 0                     ? up
                                            : std::min(down, 0.0);
    };
    return viewport->cvdtwv(
        {way(low[0], high[0], first.x, last.x), way(low[1], high[1], first.y, last.y), 0});
}

static pview viewNow()
{
    const ZrViewport* const viewport = GetCurVP();
    return viewport ? viewport->to_pview() : pview();
}

static bool isFacing(const IPE_Editor& editor)
{
    // Needs a current viewport, which the callers have checked for before they come here.
    const zr::PlacedLetters& letters = editor.letters();
    return letters.x.crossProduct(letters.y).dotProduct(Screen(*GetCurVP()).z) >= steepest;
}

// As large as it takes to read letters of that height, and from their front.
static pview viewOf(const IPE_Editor& editor, double height)
{
    pview view = viewNow();
    view.height = heightsShown * height;
    // A view that faces the text keeps its direction and twist; another is turned to look straight
    // at the letters.
    if (!isFacing(editor)) {
        const zr::PlacedLetters& letters = editor.letters();
        view.direction = letters.x.crossProduct(letters.y);
        view.twist = 0;
        view.mode &= ~ViewMode::Perspective;
    }
    return view;
}

// A view that only slides needs nothing to be drawn anew.
static void centre(pview& view, const ZrGePoint3d& point)
{
    // The point's display coordinates come from the current view and serve the new one only if the
    // direction stays. Otherwise the target moves to the point and the centre is zero.
    const bool isSame = view.direction == viewNow().direction && !(view.mode & ViewMode::Perspective);
    const ZrGePoint3d display = GetCurVP()->cvwtd(point);
    view.centre = isSame ? ZrGePoint2d(display.x, display.y) : ZrGePoint2d();
    if (!isSame)
        view.target = point;
}

// Null: it can be read as it is seen.
static std::optional<pview> closerView(const IPE_Editor& editor)
{
    // In a view 120 high, letters from 3 to 40 high are left as they are.
    constexpr double smallest = 1.0 / 40, largest = 1.0 / 3; // heights of text and view
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport || showsReadable() || !getSysVarInt(L"TILEMODE"))
        return {};
    const double height = heightOf(editor), seen = viewport->to_pview().height;
    if (isFacing(editor) && height >= seen * smallest && height <= seen * largest)
        return {};
    pview view = viewOf(editor, height);
    // Its middle, or its begin when it is longer than the view
    const TextEditor::Column all = editor.extent();
    const auto [left, right] = widthOfLetters(editor);
    const double width = view.height * viewport->pixelWidth() / viewport->pixelHeight();
    // Letters 2.5 high give a view 60 high, and 80 wide in a viewport of 4 to 3. The centre then
    // lies at most 32 right of the first letter and 20 below the top, which leaves margins of 8
    // and 10 before the begin.
    centre(view, editor.letters().at({std::min((left + right) / 2, left + width * 0.4),
                                      std::max((all.top + all.bottom) / 2, all.top - view.height / 3)}));
    return view;
}

ViewOnText::ViewOnText() : m_before(viewNow()), m_own(m_before) {}

ViewOnText::ViewOnText(const IPE_Editor& editor) : ViewOnText()
{
    if (const std::optional<pview> closer = closerView(editor))
        cviewrest(&*closer);
    // Read back from the viewport, as the destructor compares it with what the viewport holds
    // then.
    m_own = viewNow();
}

ViewOnText::~ViewOnText()
{
    if (!isPviewIdentical(m_before, m_own) && isPviewIdentical(m_own, viewNow()))
        cviewrest(&m_before);
}

void ViewOnText::slideTo(const ZrGePoint3d& point)
{
    if (activeViewportIsLocked())
        return;
    // Asked before the pan, which changes the view. If the user has moved the view himself, m_own
    // stays old and the destructor leaves his view alone.
    const bool isOwn = isPviewIdentical(m_own, viewNow());
    pan_to_point(point);
    if (isOwn)
        m_own = viewNow();
}

void ViewOnText::lookAt(const IPE_Editor& editor, const ZrGePoint3d& point, double height)
{
    if (!GetCurVP() || activeViewportIsLocked())
        return;
    pview view = viewOf(editor, height);
    centre(view, point);
    cviewrest(&view);
    // Unlike slideTo, this takes the view as its own whatever was seen before, so the destructor
    // can go back even if the user had changed the view earlier.
    m_own = viewNow();
}
