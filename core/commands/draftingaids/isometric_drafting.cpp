// Drafting in one of three isometric planes: snap and grid follow the plane, and so do polar angles, for
// which variables show other values than those that the user has set.
#include <cmath>
#include <numbers>

#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "draftingaids/private/isometric_drafting.h"
#include "questions/questions.h"
#include "runtime/ZrRxVariableOverrule.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "variables/message_names.h"
#include "variables/system_variables.h"

namespace
{
// Bits in the document that say which variables are shown otherwise.
enum Shown : int { GridStyle = 0, PolarAngle = 1, PolarMode = 2 };

bool isShownOtherwise(Shown variable)
{
    // Without a document nothing is overruled, and the stored values are seen.
    return GetDocGlobals() && GetDocGlobals()->sysvarOverruleActive(variable);
}

class GridStyleOverrule : public ZrRxVariableOverruleShort
{
    Zorv::ErrorStatus subGetValue(short& value) const override
    {
        value = 7;
        return isShownOtherwise(GridStyle) ? Zorv::eOk : Zorv::eNotApplicable;
    }
};

class PolarAngleOverrule : public ZrRxVariableOverruleReal
{
    Zorv::ErrorStatus subGetValue(double& value) const override
    {
        // 30 degrees in radians, the slope of the isometric axes.
        value = std::numbers::pi / 6;
        return isShownOtherwise(PolarAngle) ? Zorv::eOk : Zorv::eNotApplicable;
    }
};

class PolarModeOverrule : public ZrRxVariableOverruleShort
{
    Zorv::ErrorStatus subGetValue(short& value) const override
    {
        constexpr short tracksAllAngles = 2;
        if (!isShownOtherwise(PolarMode))
            return Zorv::eNotApplicable;
        // Without this the read below would come back to this very overrule and never end.
        const ZrRxVariableOverruleSuppresser stored(L"POLARMODE");
        // Adds one bit and keeps the user's others: 0 is shown as 2, 5 as 7.
        value = static_cast<short>(ZrRxVariablesDictionary::getInt16(L"POLARMODE") | tracksAllAngles);
        return Zorv::eOk;
    }
};

// Who sets the variable himself wants to see that value.
class EndsOverrule : public ZrRxVariableReactor
{
public:
    explicit EndsOverrule(Shown variable) : m_variable(variable) {}
    // Runs before the new value is in. It ends the overrule for this one variable, and the other
    // two go on being shown otherwise.
    void changing(const ZrRxVariable*, ZrRxVariableChangingEventArgs&) override
    {
        if (isShownOtherwise(m_variable))
            GetDocGlobals()->setSysvarOverruleActive(m_variable, false);
    }

private:
    const Shown m_variable;
};

struct Overruled {
    const wchar_t* name;
    Shown shown;
    std::unique_ptr<ZrRxVariableOverrule> overrule;
    // Is built from `shown`, which must therefore stay declared above it.
    EndsOverrule listener{shown};
};

Overruled* overruled()
{
    // Made at the first call and kept until the program ends, since the dictionary holds the
    // addresses of overrules and listeners between start and stop.
    static Overruled all[] = {{L"GRIDSTYLE", GridStyle, std::make_unique<GridStyleOverrule>()},
                              {L"POLARANG", PolarAngle, std::make_unique<PolarAngleOverrule>()},
                              {L"POLARMODE", PolarMode, std::make_unique<PolarModeOverrule>()}};
    return all;
}
// Has to match the rows above. ccISODRAFT also counts from 0 up to it, so the values of Shown must
// run without a gap.
constexpr int overruledCount = 3;

// The spacing of a plane in user's units, and back.
void adaptSpacing(const wchar_t* variable, bool toIsometric, double down)
{
    resbuf unit;
    if (zredGetVar(variable, &unit) != ListStatus::Normal)
        return;
    double* point = unit.value.pointValue;
    // GRIDUNIT of 10,10 becomes 17.32,5, and on the way back 17.32 / 1.732 and 5 * 2 give 10,10
    // again. SNAPUNIT is written as 17.32,2.5 but reads as 17.32,5, so the factor 2 is right for
    // both.
    point[0] = toIsometric ? point[0] * std::numbers::sqrt3 : point[0] / std::numbers::sqrt3;
    point[1] *= toIsometric ? down : 2;
    zredSetVar(variable, &unit);
}

void setIsoDraftState(int state)
{
    // Must be read before SNAPSTYL is written, or the comparison below would see the new state on
    // both sides.
    const int before = zredGetIsoDraftState();
    setSysVarInt(L"SNAPSTYL", state != 0);
    // States 1 to 3 are the planes 0 to 2. When isometric drafting ends, the last plane stays in
    // the variable.
    if (state)
        setSysVarInt(L"SNAPISOPAIR", state - 1);
    // From one isometric plane to another the spacing is already adapted; doing it again would
    // stretch it a second time.
    if ((state != 0) == (before != 0))
        return;
    adaptSpacing(L"GRIDUNIT", state != 0, 0.5);
    adaptSpacing(L"SNAPUNIT", state != 0, 0.25); // it reads as twice what is kept
}
} // namespace

void startIsometricDrafting()
{
    for (Overruled* each = overruled(); each < overruled() + overruledCount; ++each) {
        zrrxRegisterVariableOverrule(each->name, each->overrule.get());
        // A variable that the dictionary doesn't know gets no listener.
        if (ZrRxVariable* variable = ZrRxVariablesDictionary::get()->getVariable(each->name))
            variable->addReactor(&each->listener);
    }
}

void stopIsometricDrafting()
{
    for (Overruled* each = overruled(); each < overruled() + overruledCount; ++each) {
        if (ZrRxVariable* variable = ZrRxVariablesDictionary::get()->getVariable(each->name))
            variable->removeReactor(&each->listener);
        zrrxUnregisterVariableOverrule(each->name);
    }
}

int zredGetIsoDraftState()
{
    // 0 is orthographic, otherwise the plane plus one: SNAPISOPAIR at 1 gives 2, which is "Top" in
    // the list of ccISODRAFT.
    return getSysVarInt(L"SNAPSTYL") ? getSysVarInt(L"SNAPISOPAIR") + 1 : 0;
}

void ccISODRAFT()
{
    constexpr const wchar_t* planes[] = {L"Orthographic", L"Left", L"Top", L"Right"};
    const Answer answer = askWord(Message::WhichPlane, {.byDefault = planes[zredGetIsoDraftState()]});
    const int state = answer.placeIn(planes);
    if (state < 0)
        return;
    setIsoDraftState(state);
    // Happens also between two isometric planes, so a variable that the user had set himself
    // meanwhile is shown otherwise again.
    for (int variable = 0; variable < overruledCount; ++variable)
        GetDocGlobals()->setSysvarOverruleActive(variable, state != 0);
}
