#include "variables/value_text.h"

#include "application/messages.h"
#include "database/unit_texts.h"
#include "geometry/classic_vectors.h"
#include "pal/PerformanceLog.h"
#include "variables/keyword_values.h"
#include "variables/message_names.h"
#include "variables/private/set_value.h"
#include "variables/system_variables.h"

namespace
{
// Reals that are no lengths: dates, degrees and factors don't come in feet and inches.
constexpr int asDrawing = -1;
constexpr struct {
    std::wstring_view variable;
    int precision;
} decimals[] = {{L"CANNOSCALEVALUE", 8},
                {L"CDATE", 8},
                {L"CELTSCALE", asDrawing},
                {L"CMLSCALE", asDrawing},
                {L"DATE", 8},
                {L"DIMALTF", asDrawing},
                {L"DIMLFAC", asDrawing},
                {L"DIMSCALE", asDrawing},
                {L"DIMTFAC", asDrawing},
                {L"EXPVALUE", asDrawing},
                {L"EXPWHITEBALANCE", asDrawing},
                {L"FACETRES", asDrawing},
                {L"GFCLRLUM", asDrawing},
                {L"HPSCALE", asDrawing},
                {L"LATITUDE", asDrawing},
                {L"LENSLENGTH", asDrawing},
                {L"LONGITUDE", asDrawing},
                {L"LTSCALE", asDrawing},
                {L"MLEADERSCALE", asDrawing},
                {L"MSOLESCALE", asDrawing},
                {L"PSVPSCALE", asDrawing},
                {L"TDCREATE", 8},
                {L"TDINDWG", 8},
                {L"TDUCREATE", 8},
                {L"TDUPDATE", 8},
                {L"TDUSRTIMER", 8},
                {L"TDUUPDATE", 8},
                {L"TSPACEFAC", asDrawing}};

ZrString realText(const AbstractSysVar& variable, double value)
{
    constexpr int decimal = 2;
    const ZrString name = variable.name();
    const auto* row = std::ranges::find(decimals, std::wstring_view(name.c_str()),
                                        [](const auto& r) { return r.variable; });
    if (name == L"AREA")
        return ZrString::format(L"%.18q1", value);
    if (row == std::end(decimals) && variable.secondaryType() != ZrRxVariable::Number)
        return ZrString::format(L"%.18q*", 0, value);
    const bool asOthers = row == std::end(decimals) || row->precision == asDrawing;
    return distanceText(value, {decimal, asOthers ? getSysVarInt(L"LUPREC") : row->precision});
}

ZrString pointText(const ZrGePoint3d& point, bool hasZ)
{
    const ZrString flat = ZrString::format(L"%.16q*,%.16q*", 0, point.x, 0, point.y);
    return hasZ ? flat + ZrString::format(L",%.16q*", 0, point.z) : flat;
}
} // namespace

double turnAsCounted(double turn)
{
    return getSysVarInt(L"ANGDIR") ? fixangle(-turn) : turn;
}

bool isSlope(const AbstractSysVar& variable)
{
    constexpr std::wstring_view slopes[] = {L"CHAMFERD", L"DIMJOGANG",  L"FACETERDEVNORMAL", L"LOFTANG1",
                                            L"LOFTANG2", L"UCSAXISANG", L"VIEWTWIST"};
    return std::ranges::count(slopes, std::wstring_view(variable.name().c_str())) > 0;
}

ZrString edval(const AbstractSysVar& variable, const SysvarValue& value)
{
    if (isSlope(variable))
        return ZrString::format(L"%.20q5", value.real);
    switch (variable.type()) {
    case VariableType::Real: return realText(variable, value.real);
    case VariableType::Angle: return ZrString::format(L"%.20q5", turnAsCounted(value.real));
    case VariableType::Orientation: return ZrString::format(L"%.20q4", value.real);
    case VariableType::Point2d: return pointText(value.point, false);
    case VariableType::Point3d: return pointText(value.point, true);
    case VariableType::Text: return value.text == L"." ? wordForDot(variable) : value.text;
    case VariableType::Long: return ZrString::format(L"%u", value.number);
    case VariableType::Short: break;
    }
    const ZrString word = wordOfValue(variable, value.number);
    return word.empty() ? ZrString::format(L"%d", value.number) : word;
}

ZrString quoted(const AbstractSysVar& variable, const SysvarValue& value)
{
    const ZrString text = edval(variable, value);
    return variable.type() == VariableType::Text ? L"\"" + text + L"\"" : text;
}

ZrString quotedInShort(const AbstractSysVar& variable, SysvarValue value)
{
    constexpr std::size_t longest = 60;
    if (value.text.size() > longest)
        value.text = value.text.substr(0, longest) + L"...";
    return quoted(variable, value);
}

ZrString sysvarToStr(const wchar_t* name, const resbuf* value, bool includeSecret)
{
    const auto variable = AbstractSysVar::findSysVar(name, includeSecret);
    SysvarValue taken;
    return variable && value && fromResbuf(variable->type(), *value, taken) == 0 ? edval(*variable, taken)
                                                                                 : ZrString();
}

void PerfLog_ListSysvars()
{
    if (!PerfLog_IsSysvarListEventEnabled())
        return;
    AbstractSysVar::forEach([](const AbstractSysVar& variable) {
        SysvarValue value;
        if (!variable.isHidden() && variable.getValue(value))
            PerfLog_WriteSysvarListEntryEvent(variable.name(), quotedInShort(variable, value));
        return true;
    });
}
