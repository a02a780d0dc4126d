// Changes how drawables of a class look, without a class of their own. What an operation doesn't change goes
// on to the next overrule, and in the end to the drawable.
#pragma once

#include "runtime/ZrRxOverrule.h"

class ZrGiDrawable;
class ZrGiDrawableTraits;
class ZrGiViewportDraw;
class ZrGiWorldDraw;

class ZrGiDrawableOverrule : public ZrRxOverrule
{
    ZR_RX_MEMBERS(ZrGiDrawableOverrule)

public:
    virtual unsigned setAttributes(ZrGiDrawable* drawable, ZrGiDrawableTraits* traits);
    virtual bool worldDraw(ZrGiDrawable* drawable, ZrGiWorldDraw* draw);
    virtual void viewportDraw(ZrGiDrawable* drawable, ZrGiViewportDraw* draw);
    virtual unsigned viewportDrawLogicalFlags(ZrGiDrawable* drawable, ZrGiViewportDraw* draw);

private:
    template <class Answer, class... Arguments>
    Answer passOn(Answer (ZrGiDrawableOverrule::*how)(ZrGiDrawable*, Arguments...),
                  Answer (ZrGiDrawable::*itself)(Arguments...), ZrGiDrawable* drawable,
                  Arguments... arguments)
    {
        auto* const other = cast(next());
        return other ? (other->*how)(drawable, arguments...) : (drawable->*itself)(arguments...);
    }
};
