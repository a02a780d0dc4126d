/*
 * Moves page setups and layouts between the drawing and the groups of exchange files. Setups go
 * through the same list of fields in both directions, and reading ends in settle, which replaces
 * numbers out of range and works out the scale. A layout has its own groups behind a second class
 * mark, so reading splits them with partOf and gives each part a reader. Marks and last answers
 * that have their usual value are left out, and the reader starts from the same usual ones.
 */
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
    // put changes the writer, so const has to go. This holds only while the writer behind the
    // reference isn't const itself.
    const_cast<FieldWriter&>(f).put(code, value);
}
template <class T> void value(const FieldReader& f, int code, T& value)
{
    f.get(code, value);
}

// What no other program knows, and hardly any sheet has.
template <class F, class T> void ownValue(F& f, int code, T& own, const T& usual)
{
    // Readers ask for each value, as a group may be there; writers leave out what equals the usual
    // one.
    if (F::reads || !(own == usual))
        value(f, code, own);
}

template <class T> void limit(T& value, T last, T usual)
{
    // What lies outside becomes the usual value and not the nearest: a scale type of 33 turns into
    // scale to fit, while 32 stays.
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
    // Taken only now, because the case above may have made the plot a fitted one.
    const bool isFitted = settings.stdScaleType == Settings::kScaleToFit;
    settings.stdScale = !isFitted && scale > 0 ? scale : zrdbStandardPlotScale(settings.stdScaleType);
    // Both numbers must be positive before they are divided below: 1 to 50 gives a scale of 0.02,
    // and unusable ones become 1 to 1.
    if (!(settings.customScale.x > 0 && settings.customScale.y > 0))
        settings.customScale = {1, 1};
    if (isFitted && settings.plotType == Settings::kLayout) // so large is the sheet
        settings.stdScale = settings.customScale.x / settings.customScale.y;
}

constexpr int scaleCode = 147, resolutionCode = 90, usualResolution = 300;

void plotFields(FieldWriter& f, ZrDbImpPlotSettings& settings)
{
    // Layouts come through here too. The qualified name keeps to the fields of this class, even
    // where a derived one has its own.
    tellFields(f, [&](Fields& fields) { settings.ZrDbImpPlotSettings::fields(fields); });
    // A fitted plot has no scale worth writing, and settle doesn't look at this number for one.
    f.put(scaleCode, settings.stdScaleType == Settings::kScaleToFit ? 1.0 : settings.stdScale);
    if (settings.rasterDPI != usualResolution)
        f.put(resolutionCode, settings.rasterDPI);
}

void plotFields(FieldReader& f, ZrDbImpPlotSettings& settings)
{
    tellFields(f, [&](Fields& fields) { settings.ZrDbImpPlotSettings::fields(fields); });
    f.get(resolutionCode, settings.rasterDPI);
    // settle compares several fields with each other, so it has to run when all of them are read.
    settle(settings, f.valueOr(scaleCode, 1.0));
}

// Both parts of a layout use the same codes. The second one begins with the second mark.
ObjectGroups partOf(const ObjectGroups& all, int number)
{
    constexpr int mark = 100;
    ObjectGroups part;
    // Each part gets the first group of the whole, so the groups handed in may not be empty.
    part.groups.push_back(all.groups.front());
    int at = 0;
    for (const Group& group : all.fields()) {
        // A mark raises the count before its group is placed, so each part begins with its mark.
        // Groups before the first mark have number 0 and come into neither part.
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
    // Codes are dealt out in the order of the list, doubles from 40 and the rest from 110, and
    // count on even for values that aren't written. Moving a field or changing its type would give
    // other meanings to files already written.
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
    // This mark and the next two are written only where they differ from what the reader takes for
    // missing groups: false, true and false.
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
    FieldReader page(plot, f.finder);
    const FieldReader sheet(own, f.finder);
    plotFields(page, *layout.impSettings());
    layout.setLayoutName(sheet.valueOr(1, ZrString()));
    layout.setTabOrder(sheet.valueOr(71, 0));
    layout.setBlock(sheet.valueOr(330, ZrDbObjectId()));
    ZrGePoint2d low, high;
    // One corner alone sets no limits.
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
