#include "throat/list_evaluator.h"

#include <utility>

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

constinit ListProgramServices listPrograms{[](const wchar_t*) { return false; }, [](bool) {}, [] {}};
