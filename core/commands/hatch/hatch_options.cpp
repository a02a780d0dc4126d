/*
 * Questions put to the user while he makes or edits a hatch. An accepted answer goes into the
 * settings handed in, and often into the system variable behind it, from which
 * getHatchInfoFromSysvar starts the next time. Colours go the other way: the variable checks the
 * text first, and the settings are read back from it. Where a question has two forms, the one that
 * returns Asked tells Enter apart from a new value, while the bool one tells only whether the user
 * cancelled. askAdvanced collects its answers in copies and hands them over at the end.
 */
#include "hatch/hatch_options.h"

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/say.h"
#include "boundaries/trace_options.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbLayerTableRecord.h"
#include "hatch/message_names.h"
#include "hatch/ZrHatchPatternAcquisition.h"
#include "input/message_names.h"
#include "properties/layer_names.h"
#include "properties/property_values.h"
#include "questions/questions.h"
#include "requests/prompts.h"
#include "variables/system_variables.h"

namespace
{

// A value outside the list gets the name at the nearer end, so −1 gives the first one. The list
// mustn't be empty: the upper bound of the clamp would then be −1, below the lower one.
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
    // The place of a word is the value that HPDRAWORDER takes, so beHind gives 3. The order has to
    // match that of the names above.
    constexpr const wchar_t* orders[] = {L"doNot", L"Back", L"Front", L"beHind", L"bounDary"};
    const Answer answer = askWord({Message::AskDrawOrder, now});
    if (answer.isOption()) {
        settings.drawOrder = answer.placeIn(orders);
        setSysVarInt(L"HPDRAWORDER", settings.drawOrder);
    }
    return !answer.isCancelled();
}

static bool askWhetherOriginStays(fb0data& settings)
{
    // The last answer is offered, out of the variable. When this is cancelled, neither the
    // settings nor the variable change.
    const Answer answer = askYesNo(Message::AskStoreOrigin, getSysVarInt(L"HPORIGINSTOREASDEFAULT") != 0);
    if (answer.isCancelled())
        return false;
    settings.keepsOrigin = answer.is(L"Yes");
    setSysVarInt(L"HPORIGINSTOREASDEFAULT", settings.keepsOrigin);
    return true;
}

static void setOrigin(fb0data& settings, const LocalPoint& point)
{
    // A point replaces any corner mode. A yes that was given for an earlier origin mustn't hold
    // for this one, so keepsOrigin falls back to false until askWhetherOriginStays sets it again.
    settings.origin = inWorld(point);
    settings.originMode = 0;
    settings.keepsOrigin = false;
}

static bool askOriginPoint(fb0data& settings)
{
    LocalPoint point;
    if (!askPoint(Message::AskOriginPoint, point).isGiven())
        return false;
    setOrigin(settings, point);
    return askWhetherOriginStays(settings);
}

bool askOrigin(fb0data& settings)
{
    const bool isPoint = settings.originMode == 0;
    LocalPoint point;
    const Answer answer = askPoint(
        {Message::AskOrigin, rcCoreMsg(isPoint ? Message::OriginIsPoint : Message::OriginIsExtents)}, point);
    if (answer.isGiven()) {
        setOrigin(settings, point);
        return true;
    }
    if (answer.is(L"Set"))
        return askOriginPoint(settings);
    // Enter takes what the prompt offers: the user's stored origin if a point is in force,
    // otherwise the corners, which are asked for below.
    if (answer.is(L"Current") || (answer.isNothing() && isPoint)) {
        settings.originMode = 0;
        settings.keepsOrigin = false;
        settings.origin = ZrBoundaryHatchCmd::originOfUser();
        return true;
    }
    if (answer.isCancelled())
        return false;
    // The place plus one is the mode that setHatchOriginPoint switches on: Left gives 1, rIght 3
    // and Center 5. Two pairs of these words differ only in the case of their letters.
    constexpr const wchar_t* corners[] = {L"Left", L"Right", L"rIght", L"lEft", L"Center"};
    const Answer corner = askWord(
        {Message::AskOriginCorner,
         nameOf(settings.originMode - 1, {Message::AtBottomLeft, Message::AtBottomRight, Message::AtTopRight,
                                          Message::AtTopLeft, Message::AtCenter})});
    if (corner.isCancelled() || !askWhetherOriginStays(settings))
        return false;
    // Enter keeps a corner that was in force already. Coming from a point, mode 0, the prompt has
    // offered the bottom left, since nameOf clamps −1 to 0; max then holds the place at 0, and the
    // mode becomes 1.
    if (corner.isOption() || settings.originMode == 0)
        settings.originMode = static_cast<short>(std::max(corner.placeIn(corners), 0) + 1);
    if (settings.keepsOrigin)
        setSysVarInt(L"HPORIGINMODE", settings.originMode);
    return true;
}

// The variable takes the words as they are typed, and refuses what is no colour.
static Asked askColorVariable(unsigned question, const wchar_t* variable, const ZrString& offered)
{
    for (;;) {
        ZrString color;
        if (askText(question, color, {.byDefault = offered, .kind = TextKind::Name}).isCancelled())
            return Asked::Cancelled;
        // This comes before the variable is touched, so an offered text that is no colour is never
        // put to the test when the user just keeps it.
        if (color == offered)
            return Asked::Kept;
        if (setSysVarString(variable, color))
            return Asked::Given;
        refuseAnswer(Message::NotUnderstood);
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
        say(Message::GradientHasColors);
        return true;
    }
    // A solid fill isn't asked for a background, and nothing more is asked once the first question
    // is cancelled. The colours are read back either way, so a first answer holds even if the
    // second question is cancelled.
    const bool isDone = askHatchColor(getSysVarString(L"HPCOLOR")) != Asked::Cancelled &&
                        (settings.pattern.kind == PatternKind::Solid ||
                         askBackground(getSysVarString(L"HPBACKGROUNDCOLOR")) != Asked::Cancelled);
    ZrBoundaryHatchCmd::getColorsFromSysvar(settings.pattern);
    return isDone;
}

static bool isFrozen(ZrDbObjectId layer)
{
    // A null layer opens no record and so doesn't count as frozen, which lets the dot through in
    // askLayer.
    const ZrDbObjectPointer<ZrDbLayerTableRecord> record(layer);
    return record && record->isFrozen();
}

Asked askLayer(fb0data& settings, const ZrString& offered)
{
    for (;;) {
        ZrString name;
        if (askText(Message::AskHatchLayer, name, {.byDefault = offered, .kind = TextKind::Name})
                .isCancelled())
            return Asked::Cancelled;
        if (name == offered)
            return Asked::Kept;
        // The dot means the current layer and is kept as a null id. A null id alone therefore
        // doesn't show that the name is unknown, and the name is tested with it.
        const ZrDbObjectId layer = name == L"." ? ZrDbObjectId() : layerNamed(name);
        if (layer.isNull() && name != L".") {
            refuseAnswer(Message::NoSuchHatchLayer);
        } else if (isFrozen(layer)) {
            refuseAnswer(Message::LayerIsFrozen, name);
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
        if (askText(Message::AskHatchTransparency, answer, {.byDefault = offered, .kind = TextKind::Word})
                .isCancelled())
            return Asked::Cancelled;
        if (answer == offered)
            return Asked::Kept;
        // The settings change only if the text can be read. The variable gets the text made from
        // the code, not the one typed: "bylayer" is stored as "ByLayer".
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

bool askIslandStyle(int& style)
{
    constexpr const wchar_t* styles[] = {L"Normal", L"Outer", L"Ignore"};
    // The place of a word is the style itself, so Outer is 1. Enter and a cancelled answer both
    // leave the style alone and return false.
    const Answer answer = askWord({Message::AskIslandStyle, styles[std::clamp(style, 0, 2)]});
    if (answer.isOption())
        style = answer.placeIn(styles);
    return answer.isOption();
}

static bool askGap()
{
    constexpr double largest = 5000;
    for (;;) {
        // Read anew on each turn: askDistance writes into gap, and a value that was just refused
        // mustn't be offered next.
        double gap = getSysVarReal(L"HPGAPTOL");
        const Answer answer = askDistance({Message::AskGapTolerance, gap}, gap, {.notNegative = true});
        // Enter keeps the variable and counts as done; only a cancelled answer gives false here.
        if (!answer.isGiven())
            return answer.isNothing();
        if (gap <= largest)
            return setSysVarReal(L"HPGAPTOL", gap);
        refuseAnswer(Message::NotUnderstood);
    }
}

// Cancelled, they leave all but the gap as it was.
bool askAdvanced(fb0data& settings, TraceChoice& choice)
{
    const auto askWhether = [](unsigned question, auto& now) { now = askYesNo(question, now).is(L"Yes"); };
    fb0data wanted = settings;
    TraceChoice traced = choice;
    bool isSeparate = getSysVarInt(L"HPSEPARATE");
    for (;;) {
        const Answer answer = askWord(Message::AskAdvanced);
        // Enter matches none of the words below and ends the loop. A cancelled answer matches none
        // either, but goesOn is false then, so it passes the last branch and is caught after the
        // chain.
        bool goesOn = !answer.isCancelled();
        if (answer.is(L"Boundary"))
            goesOn = askBoundarySet(traced);
        else if (answer.is(L"Retain"))
            askWhether(Message::AskRetain, wanted.retainBoundaries);
        else if (answer.is(L"Island"))
            goesOn = askIslands(traced);
        else if (answer.is(L"Associativity"))
            askWhether(Message::AskAssociative, wanted.associative);
        else if (answer.is(L"Style"))
            askIslandStyle(wanted.pattern.islandStyle);
        else if (answer.is(L"Hatches"))
            askWhether(Message::AskSeparate, isSeparate);
        else if (answer.is(L"Gap"))
            goesOn = askGap();
        else if (goesOn)
            break;
        // What askWhether and askIslandStyle do with a cancelled answer doesn't reach goesOn, so
        // cancel() is tested as well on each turn.
        if (!goesOn || cancel())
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
