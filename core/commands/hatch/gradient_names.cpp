/*
 * Translates between the index of a gradient, its stored name and the text that users see. The
 * texts are cut out of one message at each call, and the index alone links them to
 * zr::gradientNames, so both must keep the same order.
 */
#include "hatch/gradient_names.h"

#include <algorithm>
#include <iterator>

#include "application/messages.h"
#include "database/ZrDbImpHatch.h"
#include "hatch/message_names.h"

static constexpr int count = static_cast<int>(std::size(zr::gradientNames));

// Drops one entry for each step of the index, then cuts at the next comma: "a,b,c" with index 1
// becomes "b,c" and gives "b".
static ZrString nth(unsigned message, int index)
{
    ZrString rest = rcCoreMsg(message);
    for (; index > 0 && !rest.empty(); --index)
        rest = rest.substr(std::min(rest.find(L',') + 1, rest.size()));
    return rest.substr(0, rest.find(L','));
}

bool zredGetGradientDisplayText(int index, ZrString& text)
{
    const ZrString found = index >= 0 && index < count ? nth(Message::GradientTexts, index) : ZrString();
    if (!found.empty())
        text = found;
    return !found.empty();
}

bool zredGetGradientDisplayText(ZrString& text, const ZrString& name)
{
    for (int i = 0; i < count; ++i)
        if (name.equalsNoCase(zr::gradientNames[i]))
            return zredGetGradientDisplayText(i, text);
    return false;
}

bool zredGetGradientValue(int& index, const ZrString& text)
{
    // An empty text is turned away, or it would match an empty entry.
    for (int i = 0; i < count && !text.empty(); ++i)
        if (text.equalsNoCase(nth(Message::GradientTexts, i))) {
            index = i;
            return true;
        }
    return false;
}

bool zredGetGradientName(ZrString& name, const ZrString& text)
{
    int index = 0;
    const bool isFound = zredGetGradientValue(index, text);
    if (isFound)
        name = zr::gradientNames[index];
    return isFound;
}

ZrString fullGradientName(int index)
{
    return nth(Message::GradientFullNames, index);
}
