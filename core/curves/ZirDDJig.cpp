/*
 * Decides whether jigs may show sizes while drawing, which takes both the setting and a person who
 * answers.
 */
#include "curves/ZirDDJig.h"

#include "commands/command_state.h"
#include "curves/line_jig.h"
#include "variables/system_variables.h"

bool ZirDDJig::canUseDynDimJig()
{
    constexpr int showsDimensions = 2, ignored = 1;
    // The lowest bit is masked out: 2 and 3 pass, while 0, 1 and negative values fail.
    if ((getSysVarInt(L"DYNMODE", 0) & ~ignored) != showsDimensions)
        return false;
    return zredIsPausedForManualInput() || !LineJig::isScriptOrLispActive() ||
           (zredIsActionMacroDrivingTheCurrentCommand() && !zredIsActionMacroRunningLisp());
}
