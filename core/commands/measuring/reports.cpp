// STATUS and TIME.
#include "application/current_drawing.h"
#include "application/messages.h"
#include "database/classic_print.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbSpace.h"
#include "input/CZrGetUserInput.h"
#include "input/prompts.h"
#include "measuring/measure.h"
#include "measuring/message_names.h"
#include "regeneration/extents.h"
#include "variables/system_variables.h"
#include "window/view_extents.h"

namespace
{
void showMode(unsigned name, const wchar_t* variable)
{
    aprintf(L"%s %s  ", rcCoreMsg(name),
            rcCoreMsg(getSysVarInt(variable, 0) ? Message::ModeIsOn : Message::ModeIsOff));
}

int objectCount()
{
    int count = 0;
    ZrDbQuickSpaceIterator walk;
    for (walk.setSpace(curDwg->modelSpaceId()); walk.currentStub(); walk.nextStub())
        ++count;
    return count;
}
} // namespace

void statusCommand()
{
    const ZrDbHeader& header = *activeHeader();
    const auto [low, high] = extentsSinceUndo(false);
    aprintf(rcCoreMsg(Message::StatusObjects), objectCount(), getSysVarString(L"DWGNAME"));
    aprintf(rcCoreMsg(Message::StatusLimits), header.limmin().x, header.limmin().y, header.limmax().x,
            header.limmax().y);
    if (low.x <= high.x)
        aprintf(rcCoreMsg(Message::StatusExtents), low.x, low.y, high.x, high.y);
    else
        aprint(rcCoreMsg(Message::StatusNoExtents));
    aprintf(rcCoreMsg(Message::StatusProperties), getSysVarString(L"CLAYER"), getSysVarString(L"CECOLOR"),
            getSysVarString(L"CELTYPE"));
    aprintf(rcCoreMsg(Message::StatusHeights), header.elevation(), header.thickness());
    showMode(Message::FillMode, L"FILLMODE");
    showMode(Message::GridMode, L"GRIDMODE");
    showMode(Message::OrthoMode, L"ORTHOMODE");
    showMode(Message::QuickTextMode, L"QTEXTMODE");
    showMode(Message::SnapMode, L"SNAPMODE");
    aprint(L"\n");
}

namespace
{
void showDate(unsigned label, const ZrDbDate& date)
{
    aprintf(L"%-28s %04d-%02d-%02d %02d:%02d:%02d\n", rcCoreMsg(label), date.year(), date.month(), date.day(),
            date.hour(), date.minute(), date.second());
}

void showElapsed(unsigned label, const ZrDbDate& time)
{
    aprintf(rcCoreMsg(Message::ElapsedTime), rcCoreMsg(label), time.julianDay(), time.hour(), time.minute(),
            time.second(), time.millisecond());
}

void showTimes()
{
    if (!muttering())
        return;
    aprint(L"\n");
    showDate(Message::CurrentTime, ZrDbDate(ZrDbDate::kLocalNow));
    showDate(Message::CreationTime, curDwg->tdcreate());
    showDate(Message::UpdateTime, curDwg->tdupdate());
    showElapsed(Message::EditingTime, curDwg->tdindwg());
    showElapsed(curDwg->usrtimer() ? Message::TimerRuns : Message::TimerStands, curDwg->tdusrtimer());
}
} // namespace

void timecmd()
{
    enum Option { Display = 1, On, Off, Reset };
    showTimes();
    for (;;) {
        CZrGetUserInput input(InputControl::AllowNull | InputControl::MatchKeywords,
                              rcCoreMsg(Message::TimeKeywords));
        input.prompt(rcCoreMsg(Message::AskTime));
        switch (input.GetKeyword()) {
        case Display: showTimes(); break;
        case On: activeHeader()->setUsrtimer(true); break;
        case Off: activeHeader()->setUsrtimer(false); break;
        case Reset: activeHeader()->setTddUsrTimer(ZrDbDate()); break;
        default: return;
        }
    }
}
