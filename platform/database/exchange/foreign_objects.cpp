#include <algorithm>

#include "database/annotation_scales.h"
#include "database/exchange/foreign.h"
#include "database/ZrDbGroup.h"
#include "database/ZrDbImpPlotSettings.h"
#include "database/ZrDbLayout.h"

namespace zr
{

namespace
{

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

template <class T> T inRange(int value, T last, T usual)
{
    return value >= 0 && value <= last ? static_cast<T>(value) : usual;
}

namespace PlotFlag
{
constexpr int Borders = 1, ShowStyles = 2, Centered = 4, Hidden = 8, StandardScale = 16, PlotStyles = 32,
              ScaleWeights = 64, PrintWeights = 128, ViewportsFirst = 512, OfModel = 1024;
}

void readPlotFlags(ZrDbImpPlotSettings& settings, int flags)
{
    settings.plotViewportBorders = flags & PlotFlag::Borders;
    settings.showPlotStyles = flags & PlotFlag::ShowStyles;
    settings.plotCentered = flags & PlotFlag::Centered;
    settings.plotHidden = flags & PlotFlag::Hidden;
    settings.useStandardScale = flags & PlotFlag::StandardScale;
    settings.plotPlotStyles = flags & PlotFlag::PlotStyles;
    settings.scaleLineweights = flags & PlotFlag::ScaleWeights;
    settings.printLineweights = flags & PlotFlag::PrintWeights;
    settings.drawViewportsFirst = flags & PlotFlag::ViewportsFirst;
    settings.modelType = flags & PlotFlag::OfModel;
}

void readPlotSettings(const FieldReader& f, ZrDbPlotSettings& object)
{
    using Settings = ZrDbPlotSettings;
    ZrDbImpPlotSettings& settings = *object.impSettings();
    const auto point = [&](int x, int y) { return ZrGePoint2d(f.valueOr(x, 0.0), f.valueOr(y, 0.0)); };
    settings.getPlotSettingsName = f.valueOr(1, ZrString());
    settings.getPlotCfgName = f.valueOr(2, ZrString());
    settings.getCanonicalMediaName = f.valueOr(4, ZrString());
    settings.getPlotViewName = f.valueOr(6, ZrString());
    settings.getCurrentStyleSheet = f.valueOr(7, ZrString());
    settings.marginsLow = point(40, 41);
    settings.marginsHigh = point(42, 43);
    settings.paperSize = point(44, 45);
    settings.origin = point(46, 47);
    settings.windowLow = point(48, 49);
    settings.windowHigh = point(140, 141);
    if (const ZrGePoint2d scale(f.valueOr(142, 1.0), f.valueOr(143, 1.0)); scale.x > 0 && scale.y > 0)
        settings.customScale = scale;
    settings.paperImageOrigin = point(148, 149);
    readPlotFlags(settings, f.valueOr(70, 0));
    settings.plotPaperUnits = inRange(f.valueOr(72, 0), Settings::kPixels, Settings::kInches);
    settings.plotRotation = inRange(f.valueOr(73, 0), Settings::kThreeQuarterTurn, Settings::kUpright);
    settings.plotType = inRange(f.valueOr(74, 0), Settings::kLayout, Settings::kDisplay);
    constexpr auto lastScale = static_cast<Settings::StdScaleType>(32);
    settings.stdScaleType = inRange(f.valueOr(75, 0), lastScale, Settings::kScaleToFit);
    settings.stdScale = zrdbStandardPlotScale(settings.stdScaleType);
}

void readSetup(FieldReader& f, ZrDbObject& object)
{
    readPlotSettings(f, static_cast<ZrDbPlotSettings&>(object));
}

void readLayout(FieldReader& f, ZrDbObject& object)
{
    auto& layout = static_cast<ZrDbLayout&>(object);
    const ObjectGroups plot = partOf(f.from, 1), own = partOf(f.from, 2);
    readPlotSettings(FieldReader(plot, f.finder), layout);
    const FieldReader fields(own, f.finder);
    layout.setLayoutName(fields.valueOr(1, ZrString()));
    layout.setTabOrder(fields.valueOr(71, 0));
    layout.setBlock(fields.valueOr(330, ZrDbObjectId()));
    ZrGePoint2d low, high;
    if (fields.get(10, low) && fields.get(11, high))
        layout.setLimits(low, high);
}

void readGroup(FieldReader& f, ZrDbObject& object)
{
    auto& group = static_cast<ZrDbGroup&>(object);
    group.setDescription(f.valueOr(300, ZrString()));
    group.setSelectable(f.valueOr(71, 1) != 0);
    for (const Group& each : f.from.fields())
        if (each.code == 340)
            group.append(f.finder.byHandle(static_cast<std::uint64_t>(each.integer)));
}

void readScale(FieldReader& f, ZrDbObject& object)
{
    auto& scale = static_cast<ZrDbScale&>(object);
    scale.setScaleName(f.valueOr(300, ZrString()));
    scale.setPaperUnits(f.valueOr(140, 1.0));
    scale.setDrawingUnits(f.valueOr(141, 1.0));
    scale.setIsUnitScale(f.valueOr(290, false));
}

} // namespace

const ExchangeClass* findForeignObject(std::string_view type)
{
    static const ExchangeClass classes[] = {
        {"LAYOUT", ZrDbLayout::desc(), nullptr, readLayout},
        {"PLOTSETTINGS", ZrDbPlotSettings::desc(), nullptr, readSetup},
        {"GROUP", ZrDbGroup::desc(), nullptr, readGroup},
        {"SCALE", ZrDbScale::desc(), nullptr, readScale},
    };
    const auto* const found = std::ranges::find(classes, type, &ExchangeClass::type);
    return found == std::end(classes) ? nullptr : found;
}

ZrString ownDictionaryKey(const ZrString& key)
{
    static constexpr std::pair<const wchar_t*, const wchar_t*> known[] = {
        {L"_GROUP", L"Groups"},
        {L"_LAYOUT", L"Layouts"},
        {L"_PLOTSETTINGS", L"PlotSettings"},
        {L"_MLINESTYLE", L"MultilineStyles"},
        {L"_MLEADERSTYLE", L"MultileaderStyles"},
        {L"_SCALELIST", L"Scales"},
        {L"_IMAGE_DICT", L"ZORV_IMAGE_DICT"},
        {L"_PDFDEFINITIONS", L"ZORV_PDFDEFINITIONS"},
        {L"_DWFDEFINITIONS", L"ZORV_DWFDEFINITIONS"},
        {L"_DGNDEFINITIONS", L"ZORV_DGNDEFINITIONS"},
        {L"_TABLESTYLE", L"TableStyles"},
    };
    for (const auto& [others, own] : known)
        if (key.ends_with(others))
            return own;
    return key;
}

} // namespace zr
