// What a drawing without a template starts with: settings in inches or in millimetres.
#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "database/base/default_drawing.h"
#include "database/symbol_records.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include "documents/ZrApDocImpDocument.h"
#include "files/CZrEditor.h"
#include "layouts/plot_style_names.h"
#include "runtime/resbuf.h"
#include "variables/system_variables.h"
#include "viewports/ZrViewport.h"

namespace
{

void setPoint(const wchar_t* variable, double x, double y)
{
    // Zeroed at the start, so the third coordinate is 0 without being set.
    resbuf value{};
    value.restype = RTPOINT;
    value.value.pointValue[0] = x;
    value.value.pointValue[1] = y;
    zredSetVar(variable, &value);
}

void setView(ViewportSettings& settings)
{
    // Clears the whole view, so the height has to be set after it.
    settings.view = {};
    settings.view.height = 9;
    settings.ucsIcon = 3;
    resetDraftingAids(settings);
    settings.circleZoomPercent = 1000;
}

} // namespace

void CZrEditor::EditorSetZorvDefaults(ZrDbDatabase* drawing)
{
    constexpr int inches = 1, millimetres = 4; // of INSUNITS
    // Read once and used for all that follows, so units, limits, donuts and hatch pattern agree
    // with each other.
    const bool metric = getSysVarInt(L"MEASUREINIT") == 1;
    setSysVarInt(L"MEASUREMENT", metric); // sizes follow
    setSysVarInt(L"INSUNITS", metric ? millimetres : inches);
    zr::addUsualScales(*drawing);
    if (ZrViewport* viewport = GetCurVP())
        setView(viewport->settings());

    for (const wchar_t* const variable : {L"DIMCLRD", L"DIMCLRE", L"DIMCLRT"})
        setSysVarInt(variable, 0); // as the whole dimension
    setSysVarInt(L"DIMADEC", 2);   // 73.5 degrees aren't 74
    constexpr int noTrailingZeros = 2;
    // Works together with the two decimals above: 73.50 is shown as 73.5, and 74.00 as 74.
    setSysVarInt(L"DIMAZIN", noTrailingZeros);
    if (const ZrDbObjectPointer<ZrDbDimStyleTableRecord> style(drawing->dimstyle(), ZrDb::kForWrite); style) {
        // The style takes its values from the drawing's header, so the DIM variables above must be
        // set before this. Otherwise the style would keep the old ones.
        style->setDimstyleData(drawing->imp()->header());
        if (metric)
            style->setName(L"ISO-25");
    }
    // The size last used starts out as TEXTSIZE, so the style and the variable agree.
    if (const ZrDbObjectPointer<ZrDbTextStyleTableRecord> style(drawing->textstyle(), ZrDb::kForWrite); style)
        style->setPriorSize(getSysVarReal(L"TEXTSIZE"));
    usePlotStylePolicy(*drawing);
    setPoint(L"LIMMIN", 0, 0);
    // In millimetres an A3 sheet lying on its side, 420 by 297; in inches 12 by 9.
    setPoint(L"LIMMAX", metric ? 420 : 12, metric ? 297 : 9);

    constexpr short silently = 0;
    m_globals->SetHatchPatternScale(1, silently);
    m_globals->SetHatchPatternSpacing(1, silently);
    m_globals->SetDefaultOffsetDistance(1, silently);
    // The hole is half as wide as the donut in both systems: 10 of 20 millimetres, or 0.5 of 1
    // inch.
    m_globals->SetDonutInsideDiameter(metric ? 10 : 0.5, silently);
    m_globals->SetDonutOutsideDiameter(metric ? 20 : 1, silently);
    m_globals->SetHatchPatternName(metric ? L"ANGLE" : L"ANSI31", silently);
}
