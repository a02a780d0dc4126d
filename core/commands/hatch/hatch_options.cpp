#include "hatch/hatch_options.h"

#include "application/current_drawing.h"
#include "application/messages.h"
#include "boundaries/trace_options.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbLayerTableRecord.h"
#include "hatch/message_names.h"
#include "hatch/ZrHatchPatternAcquisition.h"
#include "input/CZrGetUserInput.h"
#include "input/keyword_question.h"
#include "input/keyword_text.h"
#include "input/prompts.h"
#include "input/text_question.h"
#include "properties/layer_names.h"
#include "properties/property_values.h"
#include "variables/system_variables.h"

namespace
{

// What counts now is shown in the question.
int askKeyword(unsigned question, const ZrString& now, unsigned keywords)
{
    return askKeyword(ZrString::format(rcCoreMsg(question), now), keywords);
}

ZrString nameOf(int value, std::initializer_list<unsigned> names)
{
    const int last = static_cast<int>(names.size()) - 1;
    return rcCoreMsg(names.begin()[std::clamp(value, 0, last)]);
}

} // namespace

bool askDrawOrder(fb0data& settings)
{
    const ZrString now =
        nameOf(settings.drawOrder, {Message::OrderUnchanged, Message::OrderBottom, Message::OrderTop,
                                    Message::OrderBehind, Message::OrderInFront});
    const int chosen = askKeyword(Message::AskDrawOrder, now, Message::DrawOrders);
    if (chosen > 0) {
        settings.drawOrder = chosen - 1;
        setSysVarInt(L"HPDRAWORDER", settings.drawOrder);
    }
    return chosen != UDStatus::Cancelled;
}

static bool askWhetherOriginStays(fb0data& settings)
{
    const bool stays = yorn1(rcCoreMsg(Message::AskStoreOrigin), getSysVarInt(L"HPORIGINSTOREASDEFAULT", 0));
    if (cancel())
        return false;
    settings.keepsOrigin = stays;
    setSysVarInt(L"HPORIGINSTOREASDEFAULT", stays);
    return true;
}

static bool askOriginPoint(fb0data& settings)
{
    CZrGetUserInput input(InputControl::AllowNull, nullptr);
    input.prompt(rcCoreMsg(Message::AskOriginPoint));
    ZrGePoint3d point;
    if (input.GetPoint(point.data()) != UDStatus::Value)
        return false;
    cvltu(point.data(), point.data());
    settings.origin = {point.x, point.y};
    settings.originMode = 0;
    return askWhetherOriginStays(settings);
}

bool askOrigin(fb0data& settings)
{
    enum Option { Current = 1, Set, Extents };
    const bool isPoint = settings.originMode == 0;
    const int chosen =
        askKeyword(Message::AskOrigin, rcCoreMsg(isPoint ? Message::OriginIsPoint : Message::OriginIsExtents),
                   Message::OriginKeywords);
    if (chosen == Set)
        return askOriginPoint(settings);
    if (chosen == Current || (chosen == UDStatus::Null && isPoint)) {
        settings.originMode = 0;
        settings.keepsOrigin = false;
        settings.origin = curDwg->hpOrigin();
        return true;
    }
    if (chosen != Extents && chosen != UDStatus::Null)
        return false;
    const int corner = askKeyword(
        Message::AskOriginCorner,
        nameOf(settings.originMode - 1, {Message::AtBottomLeft, Message::AtBottomRight, Message::AtTopRight,
                                         Message::AtTopLeft, Message::AtCenter}),
        Message::OriginCorners);
    if (corner == UDStatus::Cancelled || !askWhetherOriginStays(settings))
        return false;
    if (corner > 0 || settings.originMode == 0)
        settings.originMode = static_cast<short>(std::max(corner, 1));
    setSysVarInt(L"HPORIGINMODE", settings.originMode);
    return true;
}

// The variable takes the words as they are typed, and refuses what is no colour.
static Asked askColorVariable(unsigned question, const wchar_t* variable, const ZrString& offered)
{
    for (;;) {
        ZrString color;
        if (!askText(question, color, offered))
            return Asked::Cancelled;
        if (color == offered)
            return Asked::Kept;
        if (setSysVarString(variable, color))
            return Asked::Given;
        CZrCoreInput().badinput(nullptr, false);
    }
}

Asked askHatchColor(const ZrString& offered)
{
    return askColorVariable(Message::AskHatchColor, L"HPCOLOR", offered);
}
Asked askBackground(const ZrString& offered)
{
    return askColorVariable(Message::AskHatchBackground, L"HPBACKGROUNDCOLOR", offered);
}

bool askColors(fb0data& settings)
{
    if (settings.isGradient) {
        aprintf(rcCoreMsg(Message::GradientHasColors));
        return true;
    }
    const bool isDone = askHatchColor(getSysVarString(L"HPCOLOR")) != Asked::Cancelled &&
                        (settings.pattern.kind == PatternKind::Solid ||
                         askBackground(getSysVarString(L"HPBACKGROUNDCOLOR")) != Asked::Cancelled);
    ZrBoundaryHatchCmd::getColorsFromSysvar(settings.pattern);
    return isDone;
}

static bool isFrozen(ZrDbObjectId layer)
{
    const ZrDbObjectPointer<ZrDbLayerTableRecord> record(layer);
    return record && record->isFrozen();
}

Asked askLayer(fb0data& settings, const ZrString& offered)
{
    for (;;) {
        ZrString name;
        if (!askSymbolName(Message::AskHatchLayer, name, offered))
            return Asked::Cancelled;
        if (name == offered)
            return Asked::Kept;
        const ZrDbObjectId layer = name == L"." ? ZrDbObjectId() : layerNamed(name);
        if (layer.isNull() && name != L".") {
            refuseAnswer(Message::NoSuchHatchLayer);
        } else if (isFrozen(layer)) {
            refuseAnswer(ZrString::format(rcCoreMsg(Message::LayerIsFrozen), name));
        } else {
            settings.layer = layer;
            setSysVarString(L"HPLAYER", settings.getLayerName());
            return Asked::Given;
        }
    }
}
bool askLayer(fb0data& settings)
{
    return askLayer(settings, settings.getLayerName()) != Asked::Cancelled;
}

Asked askTransparency(fb0data& settings, const ZrString& offered)
{
    for (;;) {
        ZrString answer;
        if (!askText(Message::AskHatchTransparency, answer, offered))
            return Asked::Cancelled;
        if (answer == offered)
            return Asked::Kept;
        if (transparencyCode(answer, settings.transparency)) {
            setSysVarString(L"HPTRANSPARENCY", transparencyText(settings.transparency));
            return Asked::Given;
        }
        refuseAnswer(Message::WrongTransparency);
    }
}
bool askTransparency(fb0data& settings)
{
    return askTransparency(settings, transparencyText(settings.transparency)) != Asked::Cancelled;
}

static bool askGap()
{
    constexpr double largest = 5000;
    for (;;) {
        double gap = getSysVarReal(L"HPGAPTOL", 0);
        CZrGetUserInput input(InputControl::AllowNull | InputControl::NotNegative, nullptr);
        input.prompt(rcCoreMsg(Message::AskGapTolerance), gap);
        const int status = input.GetDistance(&gap);
        if (status != UDStatus::Value)
            return status == UDStatus::Null;
        if (gap <= largest)
            return setSysVarReal(L"HPGAPTOL", gap);
        CZrCoreInput().badinput(nullptr, false);
    }
}

// Cancelled, they leave all but the gap as it was.
bool askAdvanced(fb0data& settings, TraceChoice& choice)
{
    enum Option { BoundarySet = 1, Retain, Islands, Associativity, Kind, Exit, Style, Gap, Separate };
    fb0data wanted = settings;
    TraceChoice traced = choice;
    bool isSeparate = getSysVarInt(L"HPSEPARATE", 0);
    for (;;) {
        const int chosen = askKeyword(Message::AskAdvanced, Message::AdvancedKeywords);
        bool goesOn = true;
        if (chosen == BoundarySet) {
            goesOn = askBoundarySet(traced);
        } else if (chosen == Retain) {
            wanted.retainBoundaries = yorn1(rcCoreMsg(Message::AskRetain), wanted.retainBoundaries);
        } else if (chosen == Islands) {
            goesOn = askIslands(traced);
        } else if (chosen == Associativity) {
            wanted.associative = yorn1(rcCoreMsg(Message::AskAssociative), wanted.associative);
        } else if (chosen == Style) {
            const ZrString now = rcCoreMsg(Message::IslandStyleKeywords);
            const int style =
                askKeyword(Message::AskIslandStyle, nthGlobalKeyword(now, wanted.pattern.islandStyle + 1),
                           Message::IslandStyleKeywords);
            if (style > 0)
                wanted.pattern.islandStyle = style - 1;
        } else if (chosen == Separate) {
            isSeparate = yorn1(rcCoreMsg(Message::AskSeparate), isSeparate);
        } else if (chosen == Gap) {
            goesOn = askGap();
        } else if (chosen != UDStatus::Cancelled) {
            break;
        }
        if (!goesOn || cancel() || chosen == UDStatus::Cancelled)
            return false;
    }
    settings = wanted;
    choice = traced;
    setSysVarInt(L"HPBOUNDRETAIN", settings.retainBoundaries);
    setSysVarInt(L"HPASSOC", settings.associative);
    setSysVarInt(L"HPISLANDDETECTION", settings.pattern.islandStyle);
    setSysVarInt(L"HPSEPARATE", isSeparate);
    return true;
}
