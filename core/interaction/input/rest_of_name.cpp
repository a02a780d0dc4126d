/*
 * Joins an answer from a script with the words behind it when together they make a known name. The
 * line is first only looked at, and the longest stretch that the caller's test accepts wins. Only
 * then are those words really read, so that the script goes on behind them. Looking up what
 * follows a name reads nothing.
 */
#include "input/rest_of_name.h"

#include "application/script_host.h"
#include "application/ZrDocGlobals.h"
#include "base/ZrScopeGuard.h"
#include "input/CZrCoreInput.h"
#include "requests/DocumentInput.h"
#include "throat/script_stack.h"

// Not in quotes, nor given by a program.
static bool isRead(const ZrString& answer, const ScriptLine& line)
{
    return !answer.empty() && GetDocGlobals()->programInput() != ProgramInput::Supplies &&
           ZrString(line.read).trimRight().ends_with(answer);
}

// "(2)" of "plan (2)" stands for itself.
static void readRest(ZrString::size_type length)
{
    const ZrScopeGuard asText([] { documentInput()->isRestOfName = true; },
                              [] {
                                  if (DocumentInput* const document = documentInput())
                                      document->isRestOfName = false;
                              });
    const auto left = [] { return lineOfScript().rest.size(); };
    // Counts down what is left of the line. With 9 characters left and a length of 4, it reads
    // fields until 5 or fewer remain.
    for (auto before = left(), last = before - length; before > last; before = left()) {
        CZrCoreInput().getdats(StringMode::Field);
        if (left() == before)
            return; // cancelled
    }
}

ZrString withRestOfName(const ZrString& answer, const std::function<bool(const ZrString& name)>& isName)
{
    const ScriptLine line = lineOfScript();
    if (!isRead(answer, line))
        return answer;
    const ZrString rest = beforePlace(line.rest).trimRight(L" \n");
    // Drops one word from the end at a time. For the answer plan and the rest "B 2 x", the ends 5,
    // 3 and 1 try "plan B 2 x", "plan B 2" and "plan B".
    for (auto end = rest.size(); end > 0 && end != ZrString::npos; end = rest.rfind(L' ', end - 1)) {
        const ZrString more = rest.substr(0, end), name = answer + L" " + more;
        if (more.back() == L' ' || !isName(name))
            continue;
        readRest(end);
        return name;
    }
    return answer;
}

ZrString restBehindName(const ZrString& name)
{
    const ScriptLine line = lineOfScript();
    return isRead(name, line) ? ZrString(line.rest).trim(L" \n") : ZrString();
}
