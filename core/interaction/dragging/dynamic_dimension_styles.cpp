/*
 * Programs can restyle the sizes beside dragged objects in two ways here. Registered reactors name
 * records of the drawing, which dress sets on a dimension; override objects join a shared list by
 * being constructed, leave it when destroyed, and are asked for a text colour, one size at a time.
 * Either way the asking stops at the first real answer.
 */
#include "dragging/dynamic_dimension_styles.h"

#include "database/ZrDbDimension.h"

ZrDbCustomDynStyleNotifier& ZrDbCustomDynStyleNotifier::instance()
{
    static auto* const only = new ZrDbCustomDynStyleNotifier; // programs may leave late
    return *only;
}

void ZrDbCustomDynStyleNotifier::dress(ZrDbDimension& size, ZrDbDatabase* drawing)
{
    if (!drawing || m_reactors.isEmpty())
        return;
    using Reactor = ZrDbCustomDynStyleReactor;
    const auto ask = [&](ZrDbObjectId (Reactor::*question)(ZrDbDatabase*)) {
        // Each question starts a round of its own, so the text style may come from one reactor and
        // the arrow from another. If nobody answers, the null id is set.
        ZrDbObjectId answer;
        m_reactors.notifyUntil([&](Reactor* reactor) {
            answer = (reactor->*question)(drawing);
            return !answer.isNull();
        });
        return answer;
    };
    size.setDimtxsty(ask(&Reactor::getCustomDynDimTextStyleId));
    size.setDimblk(ask(&Reactor::getCustomDynArrowTypeId));
    size.setDimltype(ask(&Reactor::getCustomDynLineTypeId));
}

static ListenerList<ZrEdDynDimStyleOverride*>& overrides()
{
    static auto* const all = new ListenerList<ZrEdDynDimStyleOverride*>; // programs may leave late
    return *all;
}

ZrEdDynDimStyleOverride::ZrEdDynDimStyleOverride()
{
    overrides().add(this);
}
ZrEdDynDimStyleOverride::~ZrEdDynDimStyleOverride()
{
    overrides().remove(this);
}

Zorv::ErrorStatus ZrEdDynDimStyleOverride::getDynDimTextColor(const ZrDbDimData* size,
                                                              ZrCmEntityColor& colour)
{
    // Returned as it is when no override exists; when all decline, the answer of the last one
    // asked is returned.
    Zorv::ErrorStatus answer = Zorv::eNotApplicable;
    overrides().notifyUntil([&](ZrEdDynDimStyleOverride* each) {
        answer = each->getDynDimTextColorOverride(size, colour);
        return answer == Zorv::eOk;
    });
    return answer;
}
