/*
 * Keeps a pointer to the evaluator without owning it; Lisp counts as enabled while one is set.
 */
#include "scripting/list_evaluator.h"

#include <utility>

#include "scripting/lisp_requests.h"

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
    return current != nullptr;
}
