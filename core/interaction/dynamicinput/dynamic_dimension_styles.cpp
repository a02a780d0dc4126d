/*
 * Fetches text style, arrow and line type for a dimension from the registered reactors.
 */
#include "dynamicinput/dynamic_dimension_styles.h"

#include "database/ZrDbDimension.h"

ZrDbCustomDynStyleNotifier& ZrDbCustomDynStyleNotifier::instance()
{
    static auto* const only = new ZrDbCustomDynStyleNotifier; // programs may leave late
    return *only;
}

void ZrDbCustomDynStyleNotifier::dress(ZrDbDimension& size, ZrDbDatabase* drawing)
{
    // Here the dimension stays as it is; further down, a question that nobody answers sets a null
    // id.
    if (!drawing || m_reactors.isEmpty())
        return;
    using Reactor = ZrDbCustomDynStyleReactor;
    // Each question starts again at the first reactor, so the three answers may come from
    // different ones.
    const auto ask = [&](ZrDbObjectId (Reactor::*question)(ZrDbDatabase*)) {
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
