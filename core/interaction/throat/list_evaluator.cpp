#include "throat/list_evaluator.h"

#include <utility>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "base/ZrScopeGuard.h"
#include "database/classic_lists.h"
#include "throat/lisp_requests.h"
#include "variables/system_variables.h"

namespace
{
IZrListEvaluator* current = nullptr;
}

IZrListEvaluator* listEvaluator()
{
    return current;
}

IZrListEvaluator* setListEvaluator(IZrListEvaluator* evaluator)
{
    return std::exchange(current, evaluator);
}

bool enableLisp()
{
    static const bool isSafeMode = getSysVarInt(L"SAFEMODE") != 0; // for the whole run
    return current && !isSafeMode;
}

static bool evaluatesForHost = false;

bool isEvaluatingForHost()
{
    return evaluatesForHost;
}

bool zredEvaluateLisp(const wchar_t* expression, resbuf*& result)
{
    result = nullptr;
    if (!enableLisp() || !GetDocGlobals() || !curDwg || !expression || evaluatesForHost)
        return false;
    const ZrScopeGuard alone([] { evaluatesForHost = true; }, [] { evaluatesForHost = false; });
    const IZrListEvaluator::Answer answer = listEvaluator()->evaluate(expression, false);
    if (answer.state == IZrListEvaluator::State::NeedsMore)
        listEvaluator()->abandon(); // there is no more
    if (answer.state == IZrListEvaluator::State::Done)
        result = answer.value;
    else
        zrutRelRb(answer.value);
    return true;
}

constinit ListProgramServices listPrograms{[](const wchar_t*) { return false; }, [](bool) {}, [] {}};
