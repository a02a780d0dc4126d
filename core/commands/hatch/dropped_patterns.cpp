/*
 * Fills the area round a point with a pattern from a given file, by pointing the pattern file
 * setting at that file for as long as a HatchRun works. renderHatch looks up the first pattern's
 * name and leaves the rest to RenderHatch.
 */
#include "hatch/dropped_patterns.h"

#include "application/current_drawing.h"
#include "base/ZrScopeGuard.h"
#include "database/hatch_patterns.h"
#include "database/ZrDbDatabase.h"
#include "hatch/HatchRun.h"
#include "hatch/ZrHatchPatternAcquisition.h"
#include "settings/small_services.h"

bool RenderHatch(const ZrString& fileName, const ZrString& patternName, const ZrGePoint3d& localPoint)
{
    if (!curDwg || fileName.empty() || patternName.empty())
        return false;
    // Patterns are read from the file that is set for drawings such as this one.
    const wchar_t* const setting = curDwg->measurement() ? L"ISOHatch" : L"ANSIHatch";
    const ZrString before = agetenv(setting) ? agetenv(setting) : L"";
    asetenv(setting, fileName);
    // Puts the former file back on each way out, the early return for an invalid pattern included.
    // The run is declared later and so is gone before that happens.
    const ZrScopeGuard back([&] { asetenv(setting, before); });
    HatchRun run;
    run.settings.isGradient = false;
    run.settings.pattern.name = patternName;
    run.settings.pattern.kind = ZrHatchPatternAcquisition::valid_hpname(patternName);
    if (run.settings.pattern.kind == PatternKind::Invalid)
        return false;
    run.pick(localPoint);
    run.finish();
    return !run.isEmpty();
}

bool renderHatch(const ZrString& fileName, const ZrGePoint3d& localPoint)
{
    // Stays empty if the file has no pattern, and RenderHatch then answers false.
    ZrString first;
    zr::forEachHatchPattern(fileName, [&](const zr::PatternHeader& pattern) {
        first = pattern.name;
        return false;
    });
    return RenderHatch(fileName, first, localPoint);
}
