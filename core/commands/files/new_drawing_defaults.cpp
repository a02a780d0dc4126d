// What a drawing without a template starts with: settings in inches or in millimetres.
#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "database/metric_dimensions.h"
#include "database/symbol_records.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbTableStyle.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include "documents/ZrApDocImpDocument.h"
#include "files/CZrEditor.h"
#include "layouts/plot_style_names.h"
#include "runtime/resbuf.h"
#include "variables/system_variables.h"
#include "viewports/ZrViewport.h"

namespace
{

struct UnitValue {
    const wchar_t* variable;
    double imperial;
    double metric;
};

constexpr UnitValue realValues[] = {
    {L"CELTSCALE", 1, 1},   {L"LTSCALE", 1, 1},     {L"CHAMFERA", 0, 0},     {L"CHAMFERB", 0, 0},
    {L"CHAMFERC", 0, 0},    {L"CMLSCALE", 1, 20},   {L"TEXTSIZE", 0.2, 2.5}, {L"FILLETRAD", 0, 0},
    {L"SKETCHINC", 0.1, 1}, {L"TRACEWID", 0.05, 1}, {L"PSOLHEIGHT", 4, 80},  {L"PSOLWIDTH", 0.25, 5},
};

constexpr UnitValue wholeValues[] = {
    {L"MEASUREMENT", 0, 1}, {L"INSUNITS", 1, 4},                     // inches, millimetres
    {L"DIMCLRD", 0, 0},     {L"DIMCLRE", 0, 0},  {L"DIMCLRT", 0, 0}, // as the whole dimension
};

void setPoint(const wchar_t* variable, double x, double y)
{
    resbuf value{};
    value.restype = RTPOINT;
    value.value.pointValue[0] = x;
    value.value.pointValue[1] = y;
    zredSetVar(variable, &value);
}

void setView(ViewportSettings& settings)
{
    settings.view = {};
    settings.view.height = 9;
    settings.ucsIcon = 3;
    resetDraftingAids(settings);
    settings.circleZoomPercent = 1000;
}

} // namespace

void CZrEditor::EditorSetZorvDefaults(ZrDbDatabase* drawing)
{
    const bool metric = getSysVarInt(L"MEASUREINIT") == 1;
    if (ZrViewport* viewport = GetCurVP())
        setView(viewport->settings());

    for (const UnitValue& value : realValues)
        setSysVarReal(value.variable, metric ? value.metric : value.imperial);
    for (const UnitValue& value : wholeValues)
        setSysVarInt(value.variable, static_cast<int>(metric ? value.metric : value.imperial));
    if (metric) {
        zrdbSetMetricDimensions(drawing->imp()->header());
        setSysVarString(L"CENTERLTYPEFILE", L"zorviso.lin");
    }
    if (const ZrDbObjectPointer<ZrDbDimStyleTableRecord> style(drawing->dimstyle(), ZrDb::kForWrite); style) {
        style->setDimstyleData(drawing->imp()->header());
        if (metric)
            style->setName(L"ISO-25");
    }
    if (const ZrDbObjectPointer<ZrDbTextStyleTableRecord> style(drawing->textstyle(), ZrDb::kForWrite); style)
        style->setPriorSize(getSysVarReal(L"TEXTSIZE"));
    if (const ZrDbObjectPointer<ZrDbTableStyle> style(drawing->ctablestyle(), ZrDb::kForWrite);
        style && metric)
        zrdbInitializeToMetric(*style);
    usePlotStylePolicy(*drawing);
    setPoint(L"LIMMIN", 0, 0);
    setPoint(L"LIMMAX", metric ? 420 : 12, metric ? 297 : 9);

    constexpr short silently = 0;
    m_globals->SetHatchPatternScale(1, silently);
    m_globals->SetHatchPatternSpacing(1, silently);
    m_globals->SetDefaultOffsetDistance(1, silently);
    m_globals->SetDonutInsideDiameter(metric ? 10 : 0.5, silently);
    m_globals->SetDonutOutsideDiameter(metric ? 20 : 1, silently);
    m_globals->SetHatchPatternName(metric ? L"ANGLE" : L"ANSI31", silently);
}
