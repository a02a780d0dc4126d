/*
 * Asks for an option of the coordinate system icon and carries it out. ucsIconCmd does the asking;
 * change turns ON, OFF and the origin options into bits of UCSICON, while Selectable and
 * Properties have steps of their own. All leads to a second question, and an answer meant for
 * change is then applied once for each viewport. change is given no viewport, so that loop depends
 * on its iterator to make each one current.
 */
#include "application/current_drawing.h"
#include "application/say.h"
#include "database/classic_print.h"
#include "hostui/picker_dialogs.h"
#include "questions/questions.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "variables/system_variables.h"
#include "viewaids/icon_bits.h"
#include "viewaids/message_names.h"
#include "viewaids/ucs_icon.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

namespace
{
constexpr const wchar_t* kUcsIcon = L"UCSICON";
constexpr const wchar_t* kSelectMode = L"UCSSELECTMODE";

Answer askOption(unsigned question)
{
    return askWord(question, {.byDefault = getSysVarInt(kUcsIcon, 0) & kIconOn ? L"ON" : L"OFF"});
}

void askSelectable()
{
    const bool isSelectable = ZrRxVariablesDictionary::getBool(kSelectMode, true);
    const Answer answer = askWord(Message::AskIconSelectable, {.byDefault = isSelectable ? L"Yes" : L"No"});
    // With true stored, Yes writes nothing and No writes 0.
    if (answer.isOption() && answer.is(L"Yes") != isSelectable)
        ZrRxVariablesDictionary::setInt16(kSelectMode, !isSelectable);
}

// Icons follow their settings with the next picture.
void showProperties()
{
    ZrApUcsIconDialogParams question;
    if (ZrApHostDialogUcsIcon::instance()->showDialog(&question) != 0)
        say(Message::NoIconDialog);
}

void tellWhenHidden()
{
    const ZrViewport::Context context = GetCurVP()->context();
    if (isIconAllowed(context))
        return;
    say(Message::UcsIconIsHidden, rcCoreMsg(context == ZrViewport::ModelSpace   ? Message::InFlatViews
                                            : context == ZrViewport::Parallel3d ? Message::InParallelViews
                                                                                : Message::InPerspectives));
}

void change(const Answer& option) // in the current viewport
{
    const int now = getSysVarInt(kUcsIcon, 0);
    const int bit = option.is(L"ON") || option.is(L"OFF") ? kIconOn : kIconAtOrigin;
    // ON and ORigin set their bit, the others clear it, and the rest of the value stays: with both
    // bits set, OFF leaves kIconAtOrigin, so a later ON finds both again.
    const int wanted = option.is(L"ON") || option.is(L"ORigin") ? now | bit : now & ~bit;
    if (wanted != now)
        setSysVarInt(kUcsIcon, wanted);
    // Done even if the bit was set already, since the view alone can keep the icon hidden.
    if (option.is(L"ON"))
        tellWhenHidden();
}
} // namespace

void ucsIconCmd()
{
    Answer option = askOption(Message::AskUcsIcon);
    const bool inAll = option.is(L"All");
    if (inAll)
        option = askOption(Message::AskUcsIcons);
    if (!option.isOption())
        return;
    if (option.is(L"Selectable"))
        askSelectable();
    else if (option.is(L"Properties"))
        showProperties();
    else if (inAll)
        for (ALLWNDSIterHelper each; !each.done(); each.next())
            change(option);
    else
        change(option);
}
