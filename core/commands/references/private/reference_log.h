// A text file beside the drawing, "plan.xlg", tells what was done to its references while XREFCTL is 1.
#pragma once

#include "application/say.h"
#include "application/script_host.h"
#include "database/ZrDbXrefGraph.h"

enum class LoggedStep { Attach, Overlay, Reload, Bind, Detach, Unload };

// One entry of it, as long as this lives.
class ReferenceLog
{
public:
    explicit ReferenceLog(LoggedStep step);
    ~ReferenceLog();
    ReferenceLog(const ReferenceLog&) = delete;
    ReferenceLog& operator=(const ReferenceLog&) = delete;
};

// Which drawings these show in turn, as an indented list.
void xlogNestedRefs(const ZrDbXrefNodes& nodes);
void xlg_only(const ZrString& text); // does nothing without an entry
void xlg_text(const ZrString& text); // to the user as well
template <class... Values> void xlg_msg(const wchar_t* format, const Values&... values)
{
    xlg_text(ZrString::format(format, values...));
}
template <class... Values> void xlg_msg(FailureText why, const Values&... values)
{
    noteMistake();
    xlg_text(wordsOf(why, values...));
}
