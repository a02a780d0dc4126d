#include "database/exchange/kinds/layout_fields.h"

#include "database/ZrDbImpPlotSettings.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbLayoutLastData.h"

namespace zr
{

namespace
{

using Settings = ZrDbPlotSettings;

template <class T> void value(const FieldWriter& f, int code, const T& value)
{
    const_cast<FieldWriter&>(f).put(code, value);
}
template <class T> void value(const FieldReader& f, int code, T& value)
{
    f.get(code, value);
}

// What no other program knows, and hardly any sheet has.
template <class F, class T> void ownValue(F& f, int code, T& own, const T& usual)
{
    if (F::reads || !(own == usual))
        value(f, code, own);
}

template <class F> void pair(F& f, int xCode, int yCode, ZrGePoint2d& point)
{
    value(f, xCode, point.x);
    value(f, yCode, point.y);
}

struct Flag {
    int bit;
    bool ZrDbImpPlotSettings::*field;
};

constexpr Flag plotFlags[] = {
    {1, &ZrDbImpPlotSettings::plotViewportBorders},   {2, &ZrDbImpPlotSettings::showPlotStyles},
    {4, &ZrDbImpPlotSettings::plotCentered},          {8, &ZrDbImpPlotSettings::plotHidden},
    {16, &ZrDbImpPlotSettings::useStandardScale},     {32, &ZrDbImpPlotSettings::plotPlotStyles},
    {64, &ZrDbImpPlotSettings::scaleLineweights},     {128, &ZrDbImpPlotSettings::printLineweights},
    {512, &ZrDbImpPlotSettings::drawViewportsFirst},  {1024, &ZrDbImpPlotSettings::modelType},
    {4096, &ZrDbImpPlotSettings::zoomToPaperOnUpdate}};

template <class F> void flags(F& f, ZrDbImpPlotSettings& settings)
{
    int all = 0;
    for (const Flag& each : plotFlags)
        all |= settings.*each.field ? each.bit : 0;
    value(f, 70, all);
    for (const Flag& each : plotFlags)
        settings.*each.field = all & each.bit;
}

template <class T> void limit(T& value, T last, T usual)
{
    if (value < 0 || value > last)
        value = usual;
}

// Others may write numbers that mean nothing here.
void settle(ZrDbImpPlotSettings& settings, double scale)
{
    limit(settings.plotPaperUnits, Settings::kPixels, Settings::kInches);
    limit(settings.plotRotation, Settings::kThreeQuarterTurn, Settings::kUpright);
    limit(settings.plotType, Settings::kLayout, Settings::kDisplay);
    constexpr auto lastScale = static_cast<Settings::StdScaleType>(32);
    limit(settings.stdScaleType, lastScale, Settings::kScaleToFit);
    if (settings.modelType && settings.plotType == Settings::kLayout) { // nobody has plotted it yet
        settings.plotType = Settings::kExtents;
        settings.stdScaleType = Settings::kScaleToFit;
        settings.plotCentered = settings.useStandardScale = true;
    }
    const bool isFitted = settings.stdScaleType == Settings::kScaleToFit;
    settings.stdScale = !isFitted && scale > 0 ? scale : zrdbStandardPlotScale(settings.stdScaleType);
    if (!(settings.customScale.x > 0 && settings.customScale.y > 0))
        settings.customScale = {1, 1};
    if (isFitted && settings.plotType == Settings::kLayout) // so large is the sheet
        settings.stdScale = settings.customScale.x / settings.customScale.y;
}

template <class F> void plotFields(F& f, ZrDbImpPlotSettings& settings)
{
    const ZrDbImpPlotSettings usual;
    value(f, 1, settings.getPlotSettingsName);
    value(f, 2, settings.getPlotCfgName);
    value(f, 4, settings.getCanonicalMediaName);
    value(f, 6, settings.getPlotViewName);
    pair(f, 40, 41, settings.marginsLow);
    pair(f, 42, 43, settings.marginsHigh);
    pair(f, 44, 45, settings.paperSize);
    pair(f, 46, 47, settings.origin);
    pair(f, 48, 49, settings.windowLow);
    pair(f, 140, 141, settings.windowHigh);
    pair(f, 142, 143, settings.customScale);
    flags(f, settings);
    value(f, 72, settings.plotPaperUnits);
    value(f, 73, settings.plotRotation);
    value(f, 74, settings.plotType);
    value(f, 7, settings.getCurrentStyleSheet);
    value(f, 75, settings.stdScaleType);
    value(f, 76, settings.shadePlot);
    value(f, 77, settings.shadePlotResLevel);
    value(f, 78, settings.shadePlotCustomDPI);
    double scale = settings.stdScaleType == Settings::kScaleToFit ? 1 : settings.stdScale;
    value(f, 147, scale);
    pair(f, 148, 149, settings.paperImageOrigin);
    value(f, 333, settings.shadePlotId);
    ownValue(f, 290, settings.plotTransparency, usual.plotTransparency);
    ownValue(f, 90, settings.rasterDPI, usual.rasterDPI);
    ownValue(f, 300, settings.deviceName, usual.deviceName);
    for (int i = 0; i < 3; ++i)
        ownValue(f, 301 + i, settings.deviceTexts[i], usual.deviceTexts[i]);
    if constexpr (F::reads)
        settle(settings, scale);
}

// Both parts of a layout use the same codes. The second one begins with the second mark.
ObjectGroups partOf(const ObjectGroups& all, int number)
{
    constexpr int mark = 100;
    ObjectGroups part;
    part.groups.push_back(all.groups.front());
    int at = 0;
    for (const Group& group : all.fields()) {
        at += group.code == mark;
        if (at == number)
            part.groups.push_back(group);
    }
    part.bodyEnd = part.groups.size();
    part.isBinary = all.isBinary;
    return part;
}

template <class F> void lastAnswers(F& f, ZrDbLayoutLastData& last)
{
    const ZrDbLayoutLastData usual;
    int vectorCode = 110, realCode = 40;
#define ZR_FIELD(type, getter, setter, initial)                                                              \
    {                                                                                                        \
        type answer = last.getter();                                                                         \
        ownValue(f, std::is_same_v<type, double> ? realCode++ : vectorCode++, answer, usual.getter());       \
        last.setter(answer);                                                                                 \
    }
    ZR_LAYOUT_LAST_DATA(ZR_FIELD)
#undef ZR_FIELD
}

void thumbnail(FieldWriter& f, const ZrDbLayout& layout)
{
    const ZrArray<unsigned char>& picture = layout.getThumbnail();
    if (!picture.isEmpty())
        f.out.bytes(310, {picture.data(), static_cast<std::size_t>(picture.length())});
}

void thumbnail(const FieldReader& f, ZrDbLayout& layout)
{
    std::string bytes;
    for (const Group& group : f.from.fields())
        if (group.code == 310)
            appendBytes(f.from, group, bytes);
    ZrArray<unsigned char> picture;
    for (const char byte : bytes)
        picture.append(static_cast<unsigned char>(byte));
    layout.setThumbnail(picture);
}

} // namespace

void fields(FieldWriter& f, ZrDbPlotSettings& settings)
{
    plotFields(f, *settings.impSettings());
}

void fields(FieldReader& f, ZrDbPlotSettings& settings)
{
    plotFields(f, *settings.impSettings());
}

void fields(FieldWriter& f, ZrDbLayout& layout)
{
    plotFields(f, *layout.impSettings());
    f.out.text(100, "ZrDbLayout");
    f.put(1, layout.getLayoutName());
    f.put(70, 1); // linetypes are scaled by viewports
    f.put(71, layout.getTabOrder());
    ZrGePoint2d low, high;
    layout.getLimits(low, high);
    f.put(10, low);
    f.put(11, high);
    f.put(12, ZrGePoint3d());
    ZrGePoint3d lowest, highest;
    layout.getExtents(lowest, highest);
    f.put(14, lowest);
    f.put(15, highest);
    f.put(146, 0.0);
    f.put(13, ZrGePoint3d()); // its coordinate system
    f.put(16, ZrGeVector3d::kXAxis);
    f.put(17, ZrGeVector3d::kYAxis);
    f.put(76, 0);
    f.put(330, layout.getBlockTableRecordId());
    if (layout.isTabMarked())
        f.put(290, true);
    if (!layout.annoAllVisible())
        f.put(291, false);
    if (layout.waitsForPaper())
        f.put(292, true);
    ZrDbLayoutLastData last = layout.lastData();
    lastAnswers(f, last);
    thumbnail(f, layout);
}

ZrString layoutNameIn(const FieldReader& f)
{
    return FieldReader(partOf(f.from, 2), f.finder).valueOr(1, ZrString());
}

void fields(FieldReader& f, ZrDbLayout& layout)
{
    const ObjectGroups plot = partOf(f.from, 1), own = partOf(f.from, 2);
    const FieldReader page(plot, f.finder), sheet(own, f.finder);
    plotFields(page, *layout.impSettings());
    layout.setLayoutName(sheet.valueOr(1, ZrString()));
    layout.setTabOrder(sheet.valueOr(71, 0));
    layout.setBlock(sheet.valueOr(330, ZrDbObjectId()));
    ZrGePoint2d low, high;
    if (sheet.get(10, low) && sheet.get(11, high))
        layout.setLimits(low, high);
    layout.markTab(sheet.valueOr(290, false));
    layout.setAnnoAllVisible(sheet.valueOr(291, true));
    layout.impSettings()->setDrawnOnUnknownPaper(sheet.valueOr(292, false));
    ZrDbLayoutLastData last;
    lastAnswers(sheet, last);
    layout.setLastData(last);
    thumbnail(sheet, layout);
}

} // namespace zr
