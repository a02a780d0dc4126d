#include "properties/property_values.h"

#include <cmath>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "database/LinetypeFiling.h"
#include "database/symbol_search.h"
#include "input/CZrGetUserInput.h"
#include "input/prompts.h"
#include "properties/message_names.h"
#include "settings/product_texts.h"
#include "settings/small_services.h"

bool askText(unsigned question, ZrString& text, const ZrString& byDefault)
{
    CZrGetUserInput input(InputControl::AllowNull, nullptr);
    input.prompt(rcCoreMsg(question), byDefault);
    input.gline(text);
    if (text.empty())
        text = byDefault;
    return !cancel();
}

bool askSymbolName(unsigned question, ZrString& name, const ZrString& byDefault)
{
    CZrGetUserInput input(InputControl::AllowNull, nullptr);
    input.prompt(rcCoreMsg(question), byDefault);
    input.GetSymbolString(name, true);
    if (name.empty())
        name = byDefault;
    return !cancel();
}

// Dashes are longer in drawings in millimetres.
static ZrString linetypeFile()
{
    const wchar_t* const file = mgetenv(L"Linetype");
    return file ? file : thisProgram();
}

std::optional<ZrDbObjectId> askLinetype(unsigned question, const ZrString& byDefault)
{
    ZrString name;
    ZrDbObjectId id;
    if (!askSymbolName(question, name, byDefault) || name.empty())
        return std::nullopt;
    if (SymUtil::getSymbolId(SymUtil::kLinetype, name, id, curDwg) == Zorv::eOk ||
        loadLinetype(name, linetypeFile(), id, curDwg) == Zorv::eOk)
        return id;
    CZrCoreInput().badinput(ZrString::format(rcCoreMsg(Message::NoSuchLinetype), name), false);
    return std::nullopt;
}

std::optional<ZrDb::LineWeight> askLineWeight(unsigned question, const ZrString& keywords)
{
    constexpr ZrDb::LineWeight named[] = {ZrDb::kDefaultWidth, ZrDb::kWidthByLayer, ZrDb::kWidthByBlock};
    constexpr double widest = 2.11;
    CZrGetUserInput input(InputControl::AllowNull | InputControl::MatchKeywords | InputControl::NotNegative,
                          keywords);
    input.prompt(rcCoreMsg(question));
    double millimetres = 0;
    const int status = input.GetReal(&millimetres);
    if (status > 0)
        return named[status - 1];
    if (status != UDStatus::Value)
        return std::nullopt;
    return zrgiNearestLineWeight(static_cast<int>(std::lround(100 * std::min(millimetres, widest))));
}

std::optional<ZrCmTransparency> askTransparency(unsigned question)
{
    CZrGetUserInput input(InputControl::AllowNull, nullptr);
    input.prompt(rcCoreMsg(question));
    int percent = 0;
    const int status = input.GetInt(percent, 0, 90);
    if (status != UDStatus::Value && status != UDStatus::Null)
        return std::nullopt;
    return ZrCmTransparency(static_cast<std::uint8_t>((100 - percent) * 255 / 100));
}
