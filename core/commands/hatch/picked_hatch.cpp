// -HATCH: the user points into areas, and sees them filled.
#include <cmath>

#include "application/messages.h"
#include "boundaries/traced_area.h"
#include "commandloop/Command.h"
#include "database/classic_print.h"
#include "database/ZrDbImpHatch.h"
#include "drawing/new_curves.h"
#include "hatch/gradient_names.h"
#include "hatch/hatch_command.h"
#include "hatch/hatch_maker.h"
#include "hatch/hatch_options.h"
#include "hatch/HatchRun.h"
#include "hatch/message_names.h"
#include "hatch/ZrBHatchManager.h"
#include "hatch/ZrHatchDrawJig.h"
#include "hatch/ZrHatchPatternAcquisition.h"
#include "hatch/ZrHatchTALLY.h"
#include "input/CZrGetUserInput.h"
#include "input/prompts.h"
#include "input/ZrEdOsnapDisabler.h"
#include "panels/hatch_context.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "variables/system_variables.h"

std::vector<ZrDbHatchLoop> hatchLoops(std::vector<TracedLoop> traced)
{
    std::vector<ZrDbHatchLoop> loops;
    for (TracedLoop& each : traced) {
        ZrDbHatchLoop& loop = loops.emplace_back(ZrDbHatchLoop::ofCurves(std::move(each.curves)));
        loop.type |= each.isText ? ZrDbHatch::kTextbox : ZrDbHatch::kDerived;
        loop.sources = std::move(each.objects);
    }
    return loops;
}

std::vector<ZrDbHatchLoop> loopsAround(const ZrGePoint3d& point)
{
    return hatchLoops(traceAreaOrTell(point).loops);
}

namespace
{

void askAnnotative(fb0data& settings)
{
    settings.isAnnotative = yorn1(rcCoreMsg(Message::AskAnnotative), settings.isAnnotative);
    if (!cancel())
        setSysVarInt(L"HPANNOTATIVE", settings.isAnnotative);
}

void askPattern(fb0data& settings)
{
    fb0data changed = settings;
    if (ZrHatchPatternAcquisition().hatch1(changed) == ZrHatchPatternAcquisition::Answer::Taken)
        settings = changed;
}

using HowPicked = ZrHatchTALLY::BoundaryPickMode;

// HPPICKMODE: what the user did last to say what is filled. HATCH begins with that; scripts and -HATCH ask
// for points.
enum PickMode : short { PicksPoints = 0, SelectsObjects = 1, Draws = 3 };

void rememberPickMode(PickMode mode)
{
    if (!Command::UseCommandLineUI())
        ZrRxVariablesDictionary::setInt16(L"HPPICKMODE", mode);
}

bool select(HatchRun& run) // false: cancelled
{
    rememberPickMode(SelectsObjects);
    ZrHatchTALLY::logHatchCommandMode(HowPicked::SelectsObjects);
    run.select();
    return !cancel();
}

// False: the hatch is drawn, and the run has nothing to do.
bool draw(HatchRun& run)
{
    rememberPickMode(Draws);
    switch (ZrHatchDrawJig().acquireHatch()) {
    case ZrHatchDrawJig::End::PicksPoints: rememberPickMode(PicksPoints); return true;
    case ZrHatchDrawJig::End::SelectsObjects: return select(run);
    default: return false;
    }
}

// False: there is nothing more to ask.
bool begin(HatchRun& run)
{
    constexpr int draws = 2;
    if (Command::UseCommandLineUI())
        return true;
    const int mode = ZrRxVariablesDictionary::getInt16(L"HPPICKMODE");
    if (mode & draws)
        return draw(run);
    return !(mode & SelectsObjects) || select(run);
}

// False: that was all.
bool step(HatchRun& run, bool& isCancelled)
{
    enum Option {
        Properties = 1,
        Select,
        Draw,
        RemoveObjects, // the same as islands
        Advanced,
        Undo,
        DrawOrder,
        Origin,
        RemoveIslands,
        Annotative,
        Colors,
        Layer,
        Transparency,
        Match
    };
    if (muttering()) {
        ZrString pattern = run.settings.pattern.name;
        if (run.settings.isGradient)
            zredGetGradientDisplayText(pattern, run.settings.gradient.name);
        aprintf(rcCoreMsg(Message::HatchesWith), pattern);
    }
    ZrGePoint3d point;
    const int status =
        askPoint(rcCoreMsg(Message::AskInsidePoint), point, rcCoreMsg(Message::InsideKeywords), [&] {
            run.takeVariables(); // a panel may have changed them
            return run.previewAt(point);
        });
    run.takeVariables();
    bool goesOn = true;
    switch (status) {
    case UDStatus::Value:
        rememberPickMode(PicksPoints);
        ZrHatchTALLY::logHatchCommandMode(HowPicked::PicksPoints);
        run.pick(point);
        return true;
    case Properties: askPattern(run.settings); break;
    case Select: goesOn = select(run); break;
    case Draw: return draw(run);
    case Undo: run.undo(); break;
    case RemoveIslands:
        ZrHatchTALLY::logHatchCommandMode(HowPicked::RemovesBoundaries);
        goesOn = run.remove();
        break;
    case Advanced: goesOn = askAdvanced(run.settings, run.choice); break;
    case DrawOrder: goesOn = askDrawOrder(run.settings); break;
    case Origin: goesOn = askOrigin(run.settings); break;
    case Colors: goesOn = askColors(run.settings); break;
    case Layer: goesOn = askLayer(run.settings); break;
    case Transparency: goesOn = askTransparency(run.settings); break;
    case Annotative: askAnnotative(run.settings); break;
    case Match: run.match(); break;
    default: goesOn = false; break;
    }
    goesOn = goesOn && !cancel();
    isCancelled = status == UDStatus::Cancelled || (status > 0 && !goesOn);
    if (goesOn)
        run.show();
    return goesOn;
}

} // namespace

void fhatch(bool isGradient)
{
    setSysVarInt(L"HATCHTYPE", isGradient);
    setSysVarInt(L"HPRELATIVEPS", 0);
    const ZrEdOsnapDisabler clicksStayWhereTheyAre;
    HatchRun run;
    if (IZrApHostHatch* const host = ZrApHostHatch::host()) {
        host->showHatchDialog(run);
        return;
    }
    const HatchCreationScope shownInPanels(!Command::UseCommandLineUI());
    bool isCancelled = false;
    for (bool goesOn = begin(run); goesOn;)
        goesOn = step(run, isCancelled);
    if (isCancelled)
        ZrHatchTALLY::logHatchCommandCancelled();
    isCancelled ? run.hide() : run.finish();
}
