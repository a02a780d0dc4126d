/*
 * Leads the calls that draw an object past the overrules that apply to it. The public methods of
 * the drawable go through ask, which calls the drawable's own sub method if there is no overrule,
 * else the first overrule in line. The overrule's methods below are what runs when a derived
 * overrule leaves one as it is or calls its base: they give passOn the same pair of methods that
 * ask had.
 */
#include "gi/ZrGiDrawable.h"
#include "gi/ZrGiDrawableOverrule.h"

ZR_RX_CLASS(ZrGiDrawableOverrule, L"ZrRxOverrule", nullptr)

// A million objects are drawn without any: then it costs a comparison.
template <class Answer, class... Arguments>
static Answer ask(Answer (ZrGiDrawableOverrule::*how)(ZrGiDrawable*, Arguments...),
                  Answer (ZrGiDrawable::*itself)(Arguments...), ZrGiDrawable* drawable,
                  Arguments... arguments)
{
    if (!ZrRxOverrule::hasOverrule(drawable, ZrGiDrawableOverrule::desc()))
        return (drawable->*itself)(arguments...);
    const ZrRxOverruleLine line(drawable, ZrGiDrawableOverrule::desc());
    return (ZrGiDrawableOverrule::cast(line.first())->*how)(drawable, arguments...);
}

// Both methods must agree in their answer and arguments, or the template doesn't compile.
unsigned ZrGiDrawable::setAttributes(ZrGiDrawableTraits* traits)
{
    return ask(&ZrGiDrawableOverrule::setAttributes, &ZrGiDrawable::subSetAttributes, this, traits);
}
bool ZrGiDrawable::worldDraw(ZrGiWorldDraw* draw)
{
    return ask(&ZrGiDrawableOverrule::worldDraw, &ZrGiDrawable::subWorldDraw, this, draw);
}
// The answer is void here; ask can still return it, as C++ lets a void function return a void
// expression.
void ZrGiDrawable::viewportDraw(ZrGiViewportDraw* draw)
{
    ask(&ZrGiDrawableOverrule::viewportDraw, &ZrGiDrawable::subViewportDraw, this, draw);
}
unsigned ZrGiDrawable::viewportDrawLogicalFlags(ZrGiViewportDraw* draw)
{
    return ask(&ZrGiDrawableOverrule::viewportDrawLogicalFlags, &ZrGiDrawable::subViewportDrawLogicalFlags,
               this, draw);
}

// Mustn't call the drawable's public setAttributes: that would begin again with the first overrule
// and never end.
unsigned ZrGiDrawableOverrule::setAttributes(ZrGiDrawable* drawable, ZrGiDrawableTraits* traits)
{
    return passOn(&ZrGiDrawableOverrule::setAttributes, &ZrGiDrawable::subSetAttributes, drawable, traits);
}
bool ZrGiDrawableOverrule::worldDraw(ZrGiDrawable* drawable, ZrGiWorldDraw* draw)
{
    return passOn(&ZrGiDrawableOverrule::worldDraw, &ZrGiDrawable::subWorldDraw, drawable, draw);
}
void ZrGiDrawableOverrule::viewportDraw(ZrGiDrawable* drawable, ZrGiViewportDraw* draw)
{
    passOn(&ZrGiDrawableOverrule::viewportDraw, &ZrGiDrawable::subViewportDraw, drawable, draw);
}
unsigned ZrGiDrawableOverrule::viewportDrawLogicalFlags(ZrGiDrawable* drawable, ZrGiViewportDraw* draw)
{
    return passOn(&ZrGiDrawableOverrule::viewportDrawLogicalFlags, &ZrGiDrawable::subViewportDrawLogicalFlags,
                  drawable, draw);
}

// What a drawable does that overrides nothing: no flags, and nothing drawn.
unsigned ZrGiDrawable::subSetAttributes(ZrGiDrawableTraits*)
{
    return 0;
}
bool ZrGiDrawable::subWorldDraw(ZrGiWorldDraw*)
{
    return true;
}
void ZrGiDrawable::subViewportDraw(ZrGiViewportDraw*) {}
unsigned ZrGiDrawable::subViewportDrawLogicalFlags(ZrGiViewportDraw*)
{
    return 0;
}
