// -HATCH: the user points into areas, and sees them filled.
#include <cmath>

#include "application/alerts.h"
#include "application/say.h"
#include "boundaries/traced_area.h"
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
#include "input/points_show_things.h"
#include "input/ZrEdCompletable.h"
#include "panels/hatch_context.h"
#include "questions/questions.h"
#include "requests/prompts.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "throat/Command.h"
#include "variables/system_variables.h"

// Taken by value, so curves and sources are moved out of the traced loops rather than copied. A
// loop around text is marked kTextbox, any other kDerived.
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

// Has a temporary hatch decide which loops count in this style. The roles must be marked before
// the shown loops are asked for, and these are copied, since they point into a hatch that ends
// with this function.
std::vector<ZrDbHatchLoop> loopsBesideOthers(std::vector<ZrDbHatchLoop> area, ZrDbHatch::HatchStyle style)
{
    ZrDbHatch hatch;
    hatch.setHatchStyle(style);
    hatch.impHatch()->loops = std::move(area);
    hatch.impHatch()->markLoopRoles();
    std::vector<ZrDbHatchLoop> loops;
    for (const ZrDbImpHatch::Shown& each : hatch.impHatch()->shownLoops())
        loops.push_back(*each.loop);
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
    const Answer answer = askYesNo(Message::AskAnnotative, settings.isAnnotative);
    settings.isAnnotative = answer.is(L"Yes");
    // A cancelled question leaves HPANNOTATIVE as it was.
    if (!answer.isCancelled())
        setSysVarInt(L"HPANNOTATIVE", settings.isAnnotative);
}

void askPattern(fb0data& settings)
{
    using Questions = ZrHatchPatternAcquisition;
    // The questions work on a copy, which replaces the settings only when the answer was taken;
    // leaving them halfway changes nothing. After a list was shown, they are asked again.
    fb0data changed = settings;
    Questions::Answer answer;
    do
        answer = Questions().hatch1(changed);
    while (answer == Questions::Answer::Listed);
    if (answer == Questions::Answer::Taken)
        settings = changed;
}

using HowPicked = ZrHatchTALLY::BoundaryPickMode;

// HPPICKMODE: what the user did last to say what is filled. HATCH begins with that; scripts and -HATCH ask
// for points.
enum PickMode : short { PicksPoints = 0, SelectsObjects = 1, Draws = 3 };

// On the command line the mode is not stored, so scripts don't change how the next HATCH begins.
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
    // Stored first, and replaced when the user leaves drawing for points or objects.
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
    // A bit of the mode. Draws is 3 and contains the bit of SelectsObjects as well, so this one
    // must be tested first: 3 & 1 would also select.
    constexpr int draws = 2;
    if (Command::UseCommandLineUI())
        return true;
    const int mode = ZrRxVariablesDictionary::getInt16(L"HPPICKMODE");
    if (mode & draws)
        return draw(run);
    if (!(mode & SelectsObjects))
        return true;
    say(Message::EnterPicksAreas);
    return select(run);
}

// False: that was all.
bool step(HatchRun& run, bool& isCancelled)
{
    run.takeVariables(); // a panel may have changed them while objects were selected
    if (muttering()) {
        ZrString pattern = run.settings.pattern.name;
        if (run.settings.isGradient)
            zredGetGradientDisplayText(pattern, run.settings.gradient.name);
        // An empty name, "." and the current layer all mean that there is nothing special to tell
        // about the layer.
        const ZrString layer = run.settings.getLayerName(); // that an earlier hatch was given
        if (layer.empty() || layer == L"." || layer.equalsNoCase(getSysVarString(L"CLAYER")))
            say(Message::HatchesWith, pattern);
        else
            say(Message::HatchesOnLayer, pattern, layer);
    }
    LocalPoint point;
    // A lambda, so that the snapping set up for this question ends with it and does not reach the
    // questions for options below.
    const Answer answer = [&] {
        const PointsShowThings clicksStayWhereTheyAre; // those for the origin and new outlines snap
        ZrEdCompletable::setState(ZrEdCompletable::kRepeat);
        // Called while the point is still being asked for: it reads `point` by reference and takes
        // the variables anew, so a change in a panel shows at once.
        const CurveMaker preview = [&] {
            run.takeVariables(); // a panel may have changed them
            return run.previewAt(point.numbers());
        };
        return askPoint(Message::AskInsidePoint, point, {.preview = preview, .layPlane = run.isEmpty()});
    }();
    ZrEdCompletable::setState(ZrEdCompletable::kNone);
    // Panels stay usable during the question, so what they have set must be in before the answer
    // is acted on.
    run.takeVariables();
    // Options that need nothing but the settings. Each function returns whether the command goes
    // on.
    constexpr std::pair<const wchar_t*, bool (*)(fb0data&)> settings[] = {{L"DRaw", askDrawOrder},
                                                                          {L"Origin", askOrigin},
                                                                          {L"COlor", askColors},
                                                                          {L"LAyer", askLayer},
                                                                          {L"Transparency", askTransparency}};
    if (answer.isGiven()) {
        rememberPickMode(PicksPoints);
        ZrHatchTALLY::logHatchCommandMode(HowPicked::PicksPoints);
        run.pick(point.numbers());
        return true;
    }
    // Not to be mixed up with "DRaw" in the table: the capitals are what must be typed, W for
    // drawing a hatch and DR for the draw order.
    if (answer.is(L"draW"))
        return draw(run);
    // Anything but an option ends the loop, whether the user has finished or cancelled;
    // `isCancelled` tells these apart.
    bool goesOn = answer.isOption();
    if (answer.is(L"Properties")) {
        askPattern(run.settings);
    } else if (answer.is(L"Select")) {
        goesOn = select(run);
    } else if (answer.is(L"Undo")) {
        run.undo();
    } else if (answer.is(L"reMove")) {
        ZrHatchTALLY::logHatchCommandMode(HowPicked::RemovesBoundaries);
        goesOn = run.remove();
    } else if (answer.is(L"Advanced")) {
        goesOn = askAdvanced(run.settings, run.choice);
    } else if (answer.is(L"ANnotative")) {
        askAnnotative(run.settings);
    } else if (answer.is(L"MAtch")) {
        run.match();
    } else if (const auto* const setting = answer.rowIn(settings)) {
        goesOn = setting->second(run.settings);
    }
    goesOn = goesOn && !cancel();
    // An option that was broken off counts as cancelled too, and then the whole run is hidden
    // rather than finished.
    isCancelled = answer.isCancelled() || (answer.isOption() && !goesOn);
    if (goesOn && !answer.is(L"Select")) // which has shown it, and told what there is to tell
        run.show();
    return goesOn;
}

} // namespace

// A host that shows its own dialog takes over the run, and nothing is asked here. Otherwise
// `begin` acts on the remembered mode once, and `step` repeats until it returns false.
void fhatch(bool isGradient)
{
    setSysVarInt(L"HATCHTYPE", isGradient);
    setSysVarInt(L"HPRELATIVEPS", 0);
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
    // A drawn hatch ends the loop without being cancelled, so it comes to `finish` with a run that
    // has nothing to do.
    isCancelled ? run.hide() : run.finish();
}
