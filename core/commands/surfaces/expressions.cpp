/*
 * Asks for numbers given as expressions and tells whether surfaces are to follow what they are
 * made of. A typed text is evaluated against the parameters of the space being worked in, and the
 * caller gets both the value and the text, so a recipe can keep the expression.
 */
#include "surfaces/expressions.h"

#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/shown_space.h"
#include "database/classic_print.h"
#include "database/ZrDbAssocNetwork.h"
#include "database/ZrDbAssocVariable.h"
#include "database/ZrDbDatabase.h"
#include "input/refusals.h"
#include "surfaces/message_names.h"
#include "text/paragraph_questions.h"
#include "variables/system_variables.h"

bool surfacesFollow()
{
    return getSysVarInt(L"SURFACEASSOCIATIVITY") != 0;
}

std::optional<Measure> askMeasure(Sign sign)
{
    // With false no network is created just for the asking.
    const ZrDbObjectId network = ZrDbAssocNetwork::getInstanceFromObject(workedSpaceId(), false);
    for (ZrString text; askTextLine(rcCoreMsg(Message::AskExpression), text) && !text.empty();) {
        double value = 0;
        const Zorv::ErrorStatus status = zrdbValidateExpression(text, network, value);
        // An expression may be valid and still be refused for its sign: -2 passes with Sign::Any
        // only. As its status is eOk, it borrows the text of eBadExpression below.
        if (status == Zorv::eOk && (value > 0 || sign == Sign::Any))
            return Measure{value, text};
        refuseAnswer(zorvErrorStatusText(status == Zorv::eOk ? Zorv::eBadExpression : status));
    }
    return {};
}
