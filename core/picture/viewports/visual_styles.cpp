/*
 * Gives the current viewport a visual style, and lets the fields of that style be read and set one
 * at a time through variables. A write copies the shown look, changes one field and hands the
 * whole look on; it is stored as a style of the drawing and then shown. Reads take the same copy.
 * The current viewport is asked for anew at each step, so it has to stay the same until the call
 * ends.
 */
#include "viewports/visual_styles.h"

#include <algorithm>
#include <iterator>

#include "application/current_drawing.h"
#include "application/say.h"
#include "database/open_objects.h"
#include "database/view_parts.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbVisualStyle.h"
#include "variables/asymb.h"
#include "variables/colour_text.h"
#include "viewports/generation_list.h"
#include "viewports/locked_viewports.h"
#include "viewports/message_names.h"
#include "viewports/regen_marks.h"
#include "viewports/view_history.h"
#include "viewports/ZrViewport.h"

bool showVisualStyle(ZrDbObjectId style)
{
    ZrViewport* const viewport = GetCurVP();
    if (!viewport || style.isNull() || keepsItsLook(*viewport))
        return false;
    // Has to come before the new id is set, or the history would get the new style in place of the
    // old.
    pushview();
    if (viewport->setVisualStyleId(style) != Zorv::eOk) {
        sayLine(Message::StyleIsNotShown);
        return false;
    }
    viewport->EstablishViewTransform();
    viewport->regenMarks().needsRefresh = true;
    return true;
}

ZrGiVisualStyle shownLook()
{
    const ZrViewport* const viewport = GetCurVP();
    const ZrDbObjectPointer<ZrDbVisualStyle> style(viewport ? viewport->visualStyleId() : ZrDbObjectId());
    return style ? style->look() : ZrGiVisualStyle();
}

// The id must not be null, as its database is asked for the dictionary. If the dictionary can't be
// opened the key is empty, and isStyleOfCurrentView then takes the style for a named one.
static ZrString keyOf(ZrDbObjectId style)
{
    const ZrDbObjectPointer<ZrDbDictionary> styles(style.database()->visualStyleDictionaryId());
    ZrString key;
    if (styles)
        styles->nameAt(style, key);
    return key;
}

bool isStyleOfCurrentView(ZrDbObjectId style)
{
    const ZrViewport* const current = GetCurVP();
    // The null test stays first because keyOf needs a real id. Without a current viewport none is
    // left out, so a style shown anywhere belongs to another view.
    return !style.isNull() && keyOf(style).starts_with(L"*") &&
           std::ranges::none_of(
               allViewports(),
               [&](const ZrViewport* each) { return each != current && each->visualStyleId() == style; }) &&
           !zr::isPartOfOtherViews(style, current ? current->recordId() : ZrDbObjectId());
}

bool changeShownLook(const ZrGiVisualStyle& look)
{
    if (!curDwg || !GetCurVP())
        return false;
    // An equal look succeeds even in a viewport that keeps its look, and adds neither a style nor
    // a step in the history.
    if (look == shownLook())
        return true;
    // showVisualStyle tests this too, but only after keepVisualStyle would have put a style into
    // the drawing.
    if (keepsItsLook(*GetCurVP()))
        return false;
    const ZrDbObjectId style = GetCurVP()->visualStyleId();
    // A nameless style that only this view has is kept under its own key; for any other the bare
    // star asks for a new one.
    const ZrString key = isStyleOfCurrentView(style) ? keyOf(style) : ZrString(L"*");
    return showVisualStyle(keepVisualStyle(*curDwg, key, look));
}

// Variables

namespace
{
using Look = ZrGiVisualStyle;

// Exactly one of the two members is set: where number is null, colour is followed without a test.
struct Row {
    const wchar_t* name;
    int Look::*number;
    ZrCmColor Look::*colour = nullptr;
};

constexpr Row rows[] = {
    {L"VSBACKGROUNDS", &Look::backgrounds},
    {L"VSEDGECOLOR", nullptr, &Look::edgeColor},
    {L"VSEDGEJITTER", &Look::edgeJitter},
    {L"VSEDGELEX", &Look::edgeOverhang}, // an earlier name
    {L"VSEDGEOVERHANG", &Look::edgeOverhang},
    {L"VSEDGES", &Look::edges},
    {L"VSEDGESMOOTH", &Look::edgeSmooth},
    {L"VSEDGEWIDTH", &Look::edgeWidth},
    {L"VSFACECOLORMODE", &Look::faceColorMode},
    {L"VSFACEHIGHLIGHT", &Look::faceHighlight},
    {L"VSFACEOPACITY", &Look::faceOpacity},
    {L"VSFACESTYLE", &Look::faceStyle},
    {L"VSHALOGAP", &Look::haloGap},
    {L"VSHIDEPRECISION", &Look::hidePrecision},
    {L"VSINTERSECTIONCOLOR", nullptr, &Look::intersectionColor},
    {L"VSINTERSECTIONEDGES", &Look::intersectionEdges},
    {L"VSINTERSECTIONLTYPE", &Look::intersectionLinetype},
    {L"VSISOONTOP", &Look::isolinesOnTop},
    {L"VSLIGHTINGQUALITY", &Look::lightingQuality},
    {L"VSMATERIALMODE", &Look::materialMode},
    {L"VSMONOCOLOR", nullptr, &Look::monoColor},
    {L"VSOBSCUREDCOLOR", nullptr, &Look::obscuredColor},
    {L"VSOBSCUREDEDGES", &Look::obscuredEdges},
    {L"VSOBSCUREDLTYPE", &Look::obscuredLinetype},
    {L"VSOCCLUDEDCOLOR", nullptr, &Look::obscuredColor}, // an earlier name, as the two below
    {L"VSOCCLUDEDEDGES", &Look::obscuredEdges},
    {L"VSOCCLUDEDLTYPE", &Look::obscuredLinetype},
    {L"VSSHADOWS", &Look::shadows},
    {L"VSSILHCOLOR", nullptr, &Look::silhouetteColor},
    {L"VSSILHEDGES", &Look::silhouetteEdges},
    {L"VSSILHWIDTH", &Look::silhouetteWidth},
};

bool write(const Row& row, const SysvarValue& value)
{
    Look look = shownLook();
    if (row.number)
        look.*row.number = value.number;
    else if (!BagVars::scanColor(value.text, look.*row.colour))
        return false;
    // Tested on the finished look: with edges at 0, setting VSFACESTYLE to 0 is refused, and
    // nothing has been stored yet.
    if (!look.faceStyle && !look.edges) {
        sayLine(Message::NothingWouldBeSeen);
        return false;
    }
    return changeShownLook(look);
}

bool ofVisualStyle(bool set, const asymb& variable, SysvarValue& value)
{
    const Row* const row =
        std::ranges::find_if(rows, [&](const Row& each) { return ZrString(each.name) == variable.name; });
    if (row == std::end(rows) || !GetCurVP())
        return false;
    if (set)
        return write(*row, value);
    const Look look = shownLook();
    if (row->number)
        value.number = look.*row->number;
    else
        value.text = BagVars::printColor(look.*row->colour);
    return true;
}
} // namespace

// Runs during static initialisation for its side effect; rows is constexpr and so ready by then.
[[maybe_unused]] static const bool areHandled = [] {
    for (const Row& row : rows)
        handleVariables({{row.name, ofVisualStyle}});
    return true;
}();
