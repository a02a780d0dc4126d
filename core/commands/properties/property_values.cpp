#include "properties/property_values.h"

#include <cmath>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "database/classic_print.h"
#include "database/LinetypeFiling.h"
#include "database/reserved_names.h"
#include "database/symbol_search.h"
#include "input/CZrGetUserInput.h"
#include "input/keyword_text.h"
#include "input/prompts.h"
#include "properties/linetypes.h"
#include "properties/message_names.h"
#include "settings/product_texts.h"
#include "settings/small_services.h"
#include "variables/system_variables.h"

bool askSymbolName(unsigned question, ZrString& name, const ZrString& byDefault)
{
    CZrGetUserInput input(InputControl::AllowNull, nullptr);
    input.prompt(rcCoreMsg(question), byDefault);
    input.GetSymbolString(name, true);
    if (name.empty())
        name = byDefault;
    return !cancel();
}

bool askFittingName(unsigned question, ZrString& name,
                    const std::function<unsigned(const ZrString& name)>& refusal, const ZrString& byDefault)
{
    while (askSymbolName(question, name, byDefault) && !name.empty()) {
        const unsigned why = refusal(name);
        if (!why)
            return true;
        if (!refuseAndAskAgain(ZrString::format(rcCoreMsg(why), name)))
            return false;
    }
    return false;
}

ZrString defaultLinetypeFile()
{
    const wchar_t* const file = mgetenv(L"Linetype");
    return file ? file : thisProgram();
}

std::optional<ZrDbObjectId> askLinetype(unsigned question, const ZrString& byDefault, Default use)
{
    for (;;) {
        ZrString name;
        ZrDbObjectId id;
        CZrGetUserInput input(InputControl::AllowNull, nullptr);
        input.prompt(rcCoreMsg(question), byDefault);
        input.GetSymbolString(name, true);
        if (name.empty() && use == Default::Taken)
            name = byDefault;
        if (cancel() || name.empty())
            return std::nullopt;
        if (asksForList(name)) {
            listLinetypes();
            continue;
        }
        if (SymUtil::getSymbolId(SymUtil::kLinetype, name, id, curDwg) == Zorv::eOk ||
            loadLinetype(name, defaultLinetypeFile(), id, curDwg) == Zorv::eOk)
            return id;
        if (!refuseAndAskAgain(ZrString::format(rcCoreMsg(Message::NoSuchLinetype), name)))
            return std::nullopt;
    }
}

// --- Lineweights

static constexpr double hundredthsPerInch = 2540;

static bool areInInches()
{
    return getSysVarInt(L"LWUNITS", 1) == 0;
}

ZrString lineWeightText(ZrDb::LineWeight weight)
{
    switch (weight) {
    case ZrDb::kDefaultWidth: return rcCoreMsg(Message::DefaultWeightWord);
    case ZrDb::kWidthByLayer: return zrdbGetReservedString(ZrDb::kByLayerName, true);
    case ZrDb::kWidthByBlock: return zrdbGetReservedString(ZrDb::kByBlockName, true);
    default:
        return areInInches() ? ZrString::format(L"%.3f\"", int{weight} / hundredthsPerInch)
                             : ZrString::format(L"%.2f mm", int{weight} / 100.0);
    }
}

static void listLineWeights()
{
    constexpr unsigned count = 24, inARow = 6;
    for (unsigned i = 1; i <= count; ++i)
        aprintf(L"%-10s%s", lineWeightText(ZrGiLineAttrUtils::zrgiIndexToLineWeight(i)),
                i % inARow ? L"" : L"\n");
}

std::optional<ZrDb::LineWeight> askLineWeight(unsigned question, LineWeights of, const ZrString& current)
{
    constexpr ZrDb::LineWeight named[] = {ZrDb::kDefaultWidth, ZrDb::kWidthByLayer, ZrDb::kWidthByBlock};
    constexpr double widest = 211, tooSmallToTell = 0.5;
    const bool ofObjects = of == LineWeights::OfObjects;
    for (;;) {
        CZrGetUserInput input(InputControl::AllowNull | InputControl::MatchKeywords |
                                  InputControl::NotNegative,
                              rcCoreMsg(ofObjects ? Message::WeightKeywords : Message::DefaultWeight));
        input.prompt(rcCoreMsg(question), current);
        double typed = 0;
        const int status = input.GetReal(&typed);
        if (status == 1) {
            listLineWeights();
            continue;
        }
        if (status > 1)
            return named[status - 2];
        if (status != UDStatus::Value)
            return std::nullopt;
        const double exact = std::min(typed * (areInInches() ? hundredthsPerInch : 100), widest + 1);
        const ZrDb::LineWeight weight = zrgiNearestLineWeight(static_cast<int>(std::lround(exact)));
        if (std::abs(exact - int{weight}) > tooSmallToTell)
            aprintf(rcCoreMsg(Message::WeightIsRounded), lineWeightText(weight));
        return weight;
    }
}

// --- Transparency

static constexpr int opaque = 255, mostTransparent = 90;

ZrString transparencyText(const ZrCmTransparency& transparency)
{
    if (transparency.isByLayer())
        return zrdbGetReservedString(ZrDb::kByLayerName, true);
    if (transparency.isByBlock())
        return zrdbGetReservedString(ZrDb::kByBlockName, true);
    const int percent = static_cast<int>(std::lround((opaque - transparency.alpha()) * 100.0 / opaque));
    return std::to_wstring(std::min(percent, mostTransparent));
}

std::optional<ZrCmTransparency> askTransparency(unsigned question, const ZrString& current, Transparencies of)
{
    const bool ofObjects = of == Transparencies::OfObjects;
    CZrGetUserInput input(InputControl::AllowNull | (ofObjects ? InputControl::MatchKeywords : 0),
                          ofObjects ? rcCoreMsg(Message::TransparencyKeywords) : ZrString());
    input.prompt(rcCoreMsg(question), current);
    int percent = 0;
    const int status = input.GetInt(percent, 0, mostTransparent);
    if (status == 1)
        return ZrCmTransparency(ZrCmTransparency::kByLayer);
    if (status == 2)
        return ZrCmTransparency(ZrCmTransparency::kByBlock);
    if (status != UDStatus::Value && (ofObjects || status != UDStatus::Null))
        return std::nullopt;
    return ZrCmTransparency(static_cast<std::uint8_t>((100 - percent) * opaque / 100));
}
