/*
 * Keeps VISRETAIN from being written while a ReferenceWork lives; they may nest, and only the
 * outermost locks and unlocks it.
 */
#include "references/private/reference_work.h"

#include "variables/asymb.h"
#include "variables/system_variables.h"

namespace
{
int depth = 0;

const asymb* visretain()
{
    return findSysvar(L"VISRETAIN");
}
} // namespace

ReferenceWork::ReferenceWork()
{
    if (depth++ == 0)
        setSysvarWriteable(visretain(), false);
}

ReferenceWork::~ReferenceWork()
{
    if (--depth == 0)
        setSysvarWriteable(visretain(), true);
}
