// Variables of the runtime's dictionary: what the core demands of their values, and what follows them.
#include <numbers>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "database/symbol_names.h"
#include "draftingaids/frames.h"
#include "draftingaids/setting_reactors.h"
#include "gi/colour.h"
#include "hovering/ZrRolloverHighlightingEngine.h"
#include "properties/layer_names.h"
#include "runtime/ZrRxVariableOverrule.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "throat/script_stack.h"
#include "variables/colour_text.h"
#include "variables/message_names.h"
#include "variables/system_variables.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"
#include "window/viewport_services.h"

namespace
{
using Changing = ZrRxVariableChangingEventArgs;
using Changed = ZrRxVariableChangedEventArgs;

void refuse(const ZrRxVariable& variable, Changing& change)
{
    change.veto(ZrString::format(rcCoreMsg(Message::ValueRefused), variable.name()));
}

void refuse(Changing& change, const ZrString& why)
{
    change.veto(why);
}

bool isUsual(const wchar_t* text) // the current one, or what a layer or block gives
{
    return ZrString(text) == L"." || ZrString(text).equalsNoCase(L"ByLayer") ||
           ZrString(text).equalsNoCase(L"ByBlock");
}

// Checks

void checkColour(const ZrRxVariable& variable, Changing& change)
{
    const wchar_t* text = change.newValue().value.stringValue;
    ZrCmColor colour;
    // These words aren't colours that scanColor has to understand; they are let through as they
    // were typed.
    if (isUsual(text))
        return;
    if (!BagVars::scanColor(text, colour) || colour.isNone()) {
        refuse(variable, change);
        return;
    }
    // The value is replaced by its printed form, so that one colour typed in different ways is
    // kept in one way.
    const ZrString canonical = BagVars::printColor(colour);
    resbuf value{nullptr, RTSTR, {}};
    value.value.stringValue = const_cast<wchar_t*>(canonical.c_str()); // copied
    change.setNewValue(value);
}

void checkOwnColour(const ZrRxVariable& variable, Changing& change)
{
    const ZrString text = change.newValue().value.stringValue;
    // ByLayer and ByBlock are refused, as this colour can't be taken from elsewhere, while "."
    // remains allowed.
    if (text != L"." && isUsual(text))
        refuse(variable, change);
    else
        checkColour(variable, change);
}

void checkLayerName(const ZrRxVariable& variable, Changing& change)
{
    const ZrString text = change.newValue().value.stringValue;
    // The layer needn't exist yet: a name that could be given to one is enough. A layer that does
    // exist is accepted without looking at its name.
    if (text != L"." && layerNamed(text).isNull() && !zrdbIsValidSymbolName(text))
        refuse(variable, change);
}

void checkTransparency(const ZrRxVariable&, Changing& change)
{
    constexpr long mostPercent = 90;
    const wchar_t* text = change.newValue().value.stringValue;
    wchar_t* end = nullptr;
    const long percent = std::wcstol(text, &end, 10);
    // wcstol skips blanks and takes a sign, so the first character must be a digit, and the end
    // must be reached. "45" passes; "+45", "45%", "91" and an empty text don't. A number too long
    // for a long comes out as the greatest one and fails the limit.
    const bool isNumber = *text >= L'0' && *text <= L'9' && !*end && percent <= mostPercent;
    if (!isUsual(text) && !isNumber)
        refuse(change, rcCoreMsg(Message::TransparencyExpected.message));
}

void checkPathWidth(const ZrRxVariable&, Changing& change)
{
    // Written as a negation so that a NaN, for which each comparison is false, is refused as well.
    // The two checks below do the same.
    if (!(change.newValue().value.realValue > 0))
        refuse(change, rcCoreMsg(Message::WidthExpected));
}
void checkNotNegative(const ZrRxVariable& variable, Changing& change)
{
    if (!(change.newValue().value.realValue >= 0))
        refuse(variable, change);
}
void checkDeviationAngle(const ZrRxVariable& variable, Changing& change)
{
    const double angle = change.newValue().value.realValue;
    // In radians, so up to 180 degrees.
    if (!(angle >= 0 && angle <= std::numbers::pi))
        refuse(variable, change);
}

// 0: no limit.
void checkLeastZoom(const ZrRxVariable&, Changing& change)
{
    const int greatest = getSysVarInt(L"JIGZOOMMAX");
    // With JIGZOOMMAX at 20, 25 is refused and 20 is still taken.
    if (greatest > 0 && change.newValue().value.shortValue > greatest)
        refuse(change, ZrString::format(rcCoreMsg(Message::LeastZoomIsLimited), greatest));
}
void checkGreatestZoom(const ZrRxVariable&, Changing& change)
{
    const int wanted = change.newValue().value.shortValue, least = getSysVarInt(L"JIGZOOMMIN");
    // The mirror of the check above: with JIGZOOMMIN at 5, 3 is refused, but 0 passes because it
    // lifts the limit.
    if (wanted != 0 && wanted < least)
        refuse(change, ZrString::format(rcCoreMsg(Message::GreatestZoomIsLimited), least));
}

// In which form solids are written: the only one there is, or whichever is the newest.
void checkSolidForm(const ZrRxVariable& variable, Changing& change)
{
    constexpr short newest = 0, only = 70;
    const short form = change.newValue().value.shortValue;
    if (form != newest && form != only)
        refuse(variable, change);
}

void checkSubobjectMode(const ZrRxVariable& variable, Changing& change)
{
    constexpr int drawingViews = 5, sheet = 1;
    // The other modes are free everywhere; this one needs the sheet itself to be current, which
    // CVPORT shows as 1.
    if (change.newValue().value.shortValue == drawingViews && getSysVarInt(L"CVPORT") != sheet)
        refuse(variable, change);
}

void followKindOfParts(const Changed&)
{
    if (ZrRolloverHighlightingEngine* const rollover = currentRollover())
        rollover->kindOfPartsHasChanged();
}

// Another viewport is entered from a tile, or from a window on the sheet; the sheet has its commands.
void checkViewport(const ZrRxVariable& variable, Changing& change)
{
    constexpr int sheet = 1;
    const int wanted = change.newValue().value.shortValue;
    const ZrViewport* const now = GetCurVP();
    // The number that is current already is accepted before the conditions below, so writing back
    // a value just read succeeds on the sheet too.
    if (now && wanted == now->windowNumber())
        return;
    const ZrViewport* const viewport = findvport(wanted);
    // The target must exist, be on screen and not be the sheet, the user must not be working in
    // paper space, and switching must not be locked.
    if (viewport && viewport->isOnScreen() && wanted != sheet && !workingInPaperSpace() && !windlocked())
        return;
    refuse(variable, change);
}

// Only the others can say that they differ.
void checkFrame(const ZrRxVariable&, Changing& change)
{
    // The user can't choose this value while the frames are alike. frameHasChanged may write it,
    // because the frames really do differ by then.
    if (change.newValue().value.shortValue == framesDiffer && allTheSameFrameValue())
        refuse(change, rcCoreMsg(Message::FramesAreAlike));
}
void checkUnderlaySnap(const ZrRxVariable& variable, Changing& change)
{
    if (change.newValue().value.shortValue == underlaySnapsDiffer && allTheSameUnderlaySnap())
        refuse(variable, change);
}

// Consequences

void followFrames(const Changed& change)
{
    // Sets each frame, and every one of those reports back through followOneFrame. The guard in
    // frames.cpp stops it there, as it does in the other direction.
    setAllFrames(change.newValue().value.shortValue);
}
void followOneFrame(const Changed&)
{
    frameHasChanged();
}
void followAllUnderlaySnaps(const Changed& change)
{
    setAllUnderlaySnaps(change.newValue().value.shortValue);
}
void followUnderlaySnap(const Changed&)
{
    updateUOsnap();
}

// Of what is selected, and of what the pointer meets.
void followGlow(const Changed& change)
{
    // One switch for two variables. They aren't followed back, so either can be set apart
    // afterwards.
    for (const wchar_t* const effect : {L"SELECTIONEFFECT", L"PRESELECTIONEFFECT"})
        setSysVarInt(effect, change.newValue().value.shortValue);
}

void enterViewport(const Changed& change)
{
    // checkViewport has passed the number by now.
    zredSetCurrentVPort(change.newValue().value.shortValue);
}

// The number is never stored: it is that of the viewport.
class ViewportNumber : public ZrRxVariableOverruleShort
{
    Zorv::ErrorStatus subGetValue(short& value) const override
    {
        // Asked for at every read, so CVPORT is right even when the viewport was changed by other
        // means. Without a viewport the value is left alone and the status says so.
        const ZrViewport* const viewport = GetCurVP();
        if (viewport)
            value = viewport->windowNumber();
        return viewport ? Zorv::eOk : Zorv::eNotApplicable;
    }
};
ViewportNumber viewportNumber;

// What one variable needs: `check` runs before a new value is taken and may veto or replace it,
// `follow` once it is in.
struct Row {
    const wchar_t* variable;
    void (*check)(const ZrRxVariable& variable, Changing& change); // null: takes what the type allows
    void (*follow)(const Changed& change) = nullptr;
};

// The frames and snaps of the underlays missing here are followed in frames.cpp. A variable in
// both places would report twice.
constexpr Row rows[] = {
    {L"CVPORT", checkViewport, enterViewport},
    {L"FACETERDEVNORMAL", checkDeviationAngle},
    {L"FACETERDEVSURFACE", checkNotNegative},
    {L"FACETERMAXEDGELENGTH", checkNotNegative},
    {L"FRAME", checkFrame, followFrames},
    {L"GLOWHIGHLIGHTING", nullptr, followGlow},
    {L"HPBACKGROUNDCOLOR", checkOwnColour},
    {L"HPCOLOR", checkColour},
    {L"HPLAYER", checkLayerName},
    {L"HPPATHWIDTH", checkPathWidth},
    {L"HPTRANSPARENCY", checkTransparency},
    {L"IMAGEFRAME", nullptr, followOneFrame},
    {L"JIGZOOMMAX", checkGreatestZoom},
    {L"JIGZOOMMIN", checkLeastZoom},
    {L"KRNOUTVER", checkSolidForm},
    {L"PDFOSNAP", nullptr, followUnderlaySnap},
    {L"POINTCLOUDCLIPFRAME", nullptr, followOneFrame},
    {L"SUBOBJSELECTIONMODE", checkSubobjectMode, followKindOfParts},
    {L"TEXTLAYER", checkLayerName},
    {L"UOSNAP", checkUnderlaySnap, followAllUnderlaySnaps},
    {L"WIPEOUTFRAME", nullptr, followOneFrame},
};

// Ties one row to its variable for as long as the object lives. The constructor hooks it in and
// the destructor takes it out, so clearing the list of reactors is enough to stop them.
class SettingReactor : public ZrRxVariableReactor
{
public:
    explicit SettingReactor(const Row& row)
        : m_row(row), m_variable(ZrRxVariablesDictionary::get()->getVariable(row.variable))
    {
        // Null if the dictionary has no such variable; the row then has no effect.
        if (m_variable)
            m_variable->addReactor(this);
    }
    ~SettingReactor() override
    {
        if (m_variable)
            m_variable->removeReactor(this);
    }
    // The variable holds this object's address. A copy would not be hooked in itself, yet its
    // destructor would try to unhook it.
    SettingReactor(const SettingReactor&) = delete;
    SettingReactor& operator=(const SettingReactor&) = delete;

private:
    void changing(const ZrRxVariable* variable, Changing& change) override
    {
        if (m_row.check)
            m_row.check(*variable, change);
    }
    void changed(const ZrRxVariable*, const Changed& change) override
    {
        if (m_row.follow)
            m_row.follow(change);
    }

    // Refers into `rows`, which lasts as long as the program.
    const Row& m_row;
    ZrRxVariable* m_variable;
};

// Pointers, so that the objects stay where the variables know them to be while the vector grows.
std::vector<std::unique_ptr<SettingReactor>> reactors;
} // namespace

void initSettingsSysVarReactors()
{
    for (const Row& row : rows)
        reactors.push_back(std::make_unique<SettingReactor>(row));
    // Without it CVPORT would show a stored number rather than that of the current viewport.
    zrrxRegisterVariableOverrule(L"CVPORT", &viewportNumber);
}

void termSettingsSysVarReactors()
{
    zrrxUnregisterVariableOverrule(L"CVPORT");
    // Destroying the reactors unhooks them from their variables, so the dictionary has to be alive
    // still when this is called.
    reactors.clear();
}
