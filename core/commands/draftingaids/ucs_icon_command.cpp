#include "application/current_drawing.h"
#include "application/messages.h"
#include "database/classic_print.h"
#include "hostui/picker_dialogs.h"
#include "input/CZrGetUserInput.h"
#include "input/message_names.h"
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
enum Option { On = 1, Off, All, NoOrigin, Origin, Selectable, Properties };

// In the order of the options; a second question doesn't offer "All".
int askOption(bool offersAll)
{
    const bool isOn = getSysVarInt(kUcsIcon, 0) & kIconOn;
    CZrGetUserInput input(InputControl::AllowNull | InputControl::MatchKeywords,
                          rcCoreMsg(offersAll ? Message::UcsIconKeywords : Message::UcsIconsKeywords));
    input.prompt(rcCoreMsg(offersAll ? Message::AskUcsIcon : Message::AskUcsIcons),
                 rcCoreMsg(isOn ? Message::UcsIconOn : Message::UcsIconOff));
    const int answer = input.GetKeyword();
    if (answer == UDStatus::Null)
        return isOn ? On : Off;
    return !offersAll && answer >= All ? answer + 1 : answer;
}

void askSelectable()
{
    const bool isSelectable = ZrRxVariablesDictionary::getBool(kSelectMode, true);
    CZrGetUserInput input(InputControl::AllowNull | InputControl::MatchKeywords,
                          rcCoreMsg(Message::NoYesKeywords));
    input.prompt(rcCoreMsg(Message::AskIconSelectable),
                 rcCoreMsg(isSelectable ? Message::WordYes : Message::WordNo));
    constexpr int no = 1, yes = 2;
    const int answer = input.GetKeyword();
    if (answer == (isSelectable ? no : yes))
        ZrRxVariablesDictionary::setInt16(kSelectMode, !isSelectable);
}

// Icons follow their settings with the next picture.
void showProperties()
{
    ZrApUcsIconDialogParams question;
    if (ZrApHostDialogUcsIcon::instance()->showDialog(&question) != 0)
        aprint(rcCoreMsg(Message::NoIconDialog));
}

void tellWhenHidden()
{
    const ZrViewport::Context context = GetCurVP()->context();
    if (isIconAllowed(context))
        return;
    aprintf(rcCoreMsg(Message::UcsIconIsHidden),
            rcCoreMsg(context == ZrViewport::ModelSpace   ? Message::InFlatViews
                      : context == ZrViewport::Parallel3d ? Message::InParallelViews
                                                          : Message::InPerspectives));
}

void change(int option) // in the current viewport
{
    const int now = getSysVarInt(kUcsIcon, 0);
    const int bit = option == On || option == Off ? kIconOn : kIconAtOrigin;
    const int wanted = option == On || option == Origin ? now | bit : now & ~bit;
    if (wanted != now)
        setSysVarInt(kUcsIcon, wanted);
    if (option == On)
        tellWhenHidden();
}
} // namespace

void ucsIconCmd()
{
    int option = askOption(true);
    const bool inAll = option == All;
    if (inAll)
        option = askOption(false);
    if (option <= 0)
        return;
    if (option == Selectable)
        askSelectable();
    else if (option == Properties)
        showProperties();
    else if (inAll)
        for (ALLWNDSIterHelper each; !each.done(); each.next())
            change(option);
    else
        change(option);
}
