/*
 * Carries out what the hatch dialog's controls and buttons ask for, on a HatchRun that holds the
 * settings and the boundary. A button that needs the drawing goes through inDrawing(): the
 * controls are read into the run, the window is hidden, the work is done, and then either
 * everything is cancelled or the hatch is shown anew and the window comes back. HPSEPARATE,
 * HPINHERIT and HPGAPTOL are written while the dialog is still open, so their values from the
 * start are kept and put back on cancelling.
 */
#include "hatch/ZrBHatchManager.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/say.h"
#include "boundaries/trace_options.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/symbol_search.h"
#include "database/unit_texts.h"
#include "database/ZrDbLayerTableRecord.h"
#include "drawing/new_curves.h"
#include "hatch/gradient_names.h"
#include "hatch/HatchRun.h"
#include "hatch/message_names.h"
#include "hatch/pattern_lists.h"
#include "hatch/ZrHatchPatternAcquisition.h"
#include "hatch/ZrHatchTALLY.h"
#include "input/points_show_things.h"
#include "questions/questions.h"
#include "requests/prompts.h"
#include "runtime/name_order.h"
#include "selected/SSet.h"
#include "throat/Command.h"
#include "variables/conversions.h"
#include "variables/system_variables.h"

namespace
{

constexpr int decimal = 2;
constexpr int asInDrawing = -1;

// The place of the present value. One that isn't in the list comes before all others.
int place(ZrBHatchManager::Strings& texts, const ZrString& now)
{
    // Texts are compared, not numbers: a value counts as listed if it looks the same at the
    // precision that is shown.
    const auto found = std::ranges::find(texts, now);
    if (found != texts.end())
        return static_cast<int>(found - texts.begin());
    texts.insert(texts.begin(), now);
    return 0;
}

ZrString shownScale(double scale)
{
    return distanceText(scale, {decimal, getSysVarInt(L"LUPREC"), DimZin::NoTrailingZeros});
}

bool readDistance(const ZrString& text, double& value)
{
    return zrdbDisToF(text.c_str(), asInDrawing, &value) == ListStatus::Normal;
}

} // namespace

// Has to be made before the dialog changes these variables, since OnCancel() writes back what is
// read here.
ZrBHatchManager::ZrBHatchManager(HatchRun& run)
    : m_run(run), m_gapBefore(getSysVarReal(L"HPGAPTOL")), m_wasSeparate(getSysVarInt(L"HPSEPARATE")),
      m_wasInheriting(getSysVarInt(L"HPINHERIT"))
{
}

// Also the starting point of readControls(), so that a field which the host leaves alone keeps its
// present value.
hatchData ZrBHatchManager::GetHatchData() const
{
    const fb0data& settings = m_run.settings;
    hatchData data;
    data.pattern = settings.pattern;
    data.gradient = settings.gradient;
    data.isGradient = settings.isGradient;
    data.associative = settings.associative;
    data.retainBoundaries = settings.retainBoundaries;
    data.annotative = settings.isAnnotative;
    // These two come from the variables, not from the run's settings; readControls() writes them
    // back there.
    data.createSeparate = getSysVarInt(L"HPSEPARATE") != 0;
    data.inheritOrigin = getSysVarInt(L"HPINHERIT") != 0;
    data.usesBoundarySet = !m_run.choice.among.isEmpty();
    data.originMode = settings.originMode;
    data.drawOrder = settings.drawOrder;
    data.transparency = settings.transparency;
    data.layer = settings.getLayerName();
    return data;
}

bool ZrBHatchManager::isOfOldHatch() const
{
    return m_run.isOfOldHatch();
}

// Lists

int ZrBHatchManager::GetAngleStrings(Strings& angles, bool ofGradient) const
{
    constexpr int count = 24;
    // A full turn in 24 steps is 15 degrees each. The list starts at ANGBASE and runs clockwise if
    // ANGDIR is set, as the user's own angles do.
    const double step = (getSysVarInt(L"ANGDIR") ? -2 : 2) * M_PI / count;
    angles.clear();
    for (int i = 0; i < count; ++i)
        angles.push_back(directionAsTyped(getSysVarReal(L"ANGBASE") + i * step));
    return place(angles,
                 directionAsTyped(ofGradient ? m_run.settings.gradient.angle : m_run.settings.pattern.angle));
}

int ZrBHatchManager::GetScaleStrings(Strings& scales) const
{
    constexpr int count = 8;
    constexpr double step = 0.25;
    scales.clear();
    // 0.25 to 2, without 0, which validateScale() refuses. With a present scale of 3 the list gets
    // a ninth entry, at place 0.
    for (int i = 1; i <= count; ++i)
        scales.push_back(shownScale(i * step));
    return place(scales, shownScale(m_run.settings.pattern.scale));
}

int ZrBHatchManager::GetPatternNames(Strings& names) const
{
    names = allPatterns();
    const auto found = std::ranges::find(names, m_run.settings.pattern.name);
    // Unlike in the other lists, a name that isn't found is not added: 0 can mean the first
    // pattern or none of them.
    return found == names.end() ? 0 : static_cast<int>(found - names.begin());
}

// Frozen ones can't get hatches, and those of references belong to others.
void ZrBHatchManager::GetLayerNames(Strings& names) const
{
    names = {rcCoreMsg(Message::UseCurrentLayer)};
    SymUtil::Iterator each(SymUtil::kLayer, curDwg, SymUtil::Iterator::kPattern, L"*");
    for (; !each.done(); each.step()) {
        const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(each.getRecordId());
        // The layer that the hatch has already stays in the list even if it is frozen, or the box
        // couldn't show it.
        if (layer && (!layer->isFrozen() || each.getRecordId() == m_run.settings.layer))
            names.push_back(layer->getName());
    }
    // The entry for the current layer keeps its place at the front.
    std::ranges::sort(names.begin() + 1, names.end(), zr::comesBefore);
}

void ZrBHatchManager::GetISOPenWidthStrings(Strings& widths)
{
    widths = {ZrString()};
    for (const double width : {0.13, 0.18, 0.25, 0.35, 0.5, 0.7, 1.0, 1.4, 2.0})
        widths.push_back(ZrString::format(L"%4.2f mm", width));
}

// Typed values

bool ZrBHatchManager::validateNumeric(const ZrString& text)
{
    // The number itself is dropped; what counts is whether the text can be read.
    double value = 0;
    return readDistance(text, value);
}
bool ZrBHatchManager::validateAngle(const ZrString& text)
{
    double value = 0;
    return zrdbAngToF(text.c_str(), asInDrawing, &value) == ListStatus::Normal;
}
bool ZrBHatchManager::validateScale(const ZrString& text)
{
    double value = 0;
    return readDistance(text, value) && value > 0;
}
bool ZrBHatchManager::validateGapTol(const ZrString& text)
{
    constexpr double largest = 5000;
    double value = 0;
    // Both ends are allowed: 0 and 5000 pass, 5000.1 doesn't.
    return readDistance(text, value) && value >= 0 && value <= largest;
}
void ZrBHatchManager::SetHpGapTol(double gap)
{
    // An unchanged gap is not written again, as when OnCancel() puts back a value that nobody has
    // touched.
    if (gap != getSysVarReal(L"HPGAPTOL"))
        setSysVarReal(L"HPGAPTOL", gap);
}

// Buttons

bool ZrBHatchManager::readControls()
{
    // Without a window the run's settings hold as they are.
    if (!m_host)
        return true;
    // The window has to settle its controls before they are read.
    if (!m_host->commitControls())
        return false;
    hatchData data = GetHatchData();
    m_host->getHatchData(data);
    // The name may have been changed in the window, so its kind is found anew. This comes before
    // anything is written: a pattern that doesn't exist leaves the run and the variables as they
    // were.
    data.pattern.kind = data.pattern.kindOfName();
    if (data.pattern.kind == PatternKind::Invalid) {
        sayLine(Message::NoSuchPattern);
        return false;
    }
    fb0data& settings = m_run.settings;
    settings.pattern = data.pattern;
    settings.gradient = data.gradient;
    settings.isGradient = data.isGradient;
    settings.associative = data.associative;
    settings.retainBoundaries = data.retainBoundaries;
    settings.isAnnotative = data.annotative;
    settings.originMode = data.originMode;
    settings.drawOrder = data.drawOrder;
    settings.transparency = data.transparency;
    settings.setLayerByName(data.layer, false);
    // In force at once, not just after OK, so that the work in the drawing goes by them.
    setSysVarInt(L"HPSEPARATE", data.createSeparate);
    setSysVarInt(L"HPINHERIT", data.inheritOrigin);
    // The window can give up the boundary set, but a new one comes from OnSelectNewBoundary().
    if (!data.usesBoundarySet)
        m_run.choice.among = {};
    return true;
}

bool ZrBHatchManager::inDrawing(const std::function<bool()>& work)
{
    // True although nothing was done: the dialog stays open for the user to correct it. False is
    // kept for cancelling.
    if (!readControls())
        return true;
    if (m_host)
        m_host->hideDialog();
    // OnCancel() has dealt with the window already, so it must not be shown again after this.
    if (!work()) {
        OnCancel();
        return false;
    }
    m_run.show();
    if (m_host) {
        m_host->showDialog();
        // The work may have changed settings, as matching another hatch or picking an origin does,
        // and the controls have to follow.
        m_host->refreshControls();
    }
    return true;
}

bool ZrBHatchManager::OnPickPoints()
{
    ZrHatchTALLY::logHatchDialogModifyBoundary(ZrHatchTALLY::BoundaryPickMode::PicksPoints);
    // Picks and undoes areas until another answer ends the loop: Enter leads back to the dialog,
    // cancelling closes it.
    return inDrawing([this] {
        const PointsShowThings clicksStayWhereTheyAre;
        for (;;) {
            LocalPoint point;
            const Answer answer = askPoint(Message::AskPointForDialog, point,
                                           {.preview = [&] { return m_run.previewAt(point.numbers()); }});
            if (answer.isGiven())
                m_run.pick(point.numbers());
            else if (answer.is(L"Undo"))
                m_run.undo();
            else
                return !answer.isCancelled();
            m_run.show();
        }
    });
}

bool ZrBHatchManager::OnSelectObjects()
{
    ZrHatchTALLY::logHatchDialogModifyBoundary(ZrHatchTALLY::BoundaryPickMode::SelectsObjects);
    return inDrawing([this] {
        m_run.select();
        // select() doesn't tell whether it was cancelled, so that is asked for here.
        return !cancel();
    });
}

bool ZrBHatchManager::OnRemoveIslands()
{
    ZrHatchTALLY::logHatchDialogModifyBoundary(ZrHatchTALLY::BoundaryPickMode::RemovesBoundaries);
    return inDrawing([this] { return m_run.remove(); });
}

bool ZrBHatchManager::OnSelectNewBoundary()
{
    return inDrawing([this] { return askBoundarySet(m_run.choice); });
}

bool ZrBHatchManager::OnViewSelection()
{
    return inDrawing([this] {
        SSet boundary;
        for (const ZrDbObjectId each : m_run.boundary())
            boundary.apnd(each, nullptr, false);
        boundary.draw(true);
        LocalPoint anywhere;
        const Answer answer = askPoint(Message::AskEndOfView, anywhere);
        // Undone before the answer is looked at, so that it also happens when the user cancels.
        boundary.draw(false);
        return !answer.isCancelled();
    });
}

bool ZrBHatchManager::OnRecreateBoundary()
{
    return inDrawing([this] { return m_run.recreateBoundary(); });
}

bool ZrBHatchManager::OnInheritHatch()
{
    return inDrawing([this] {
        m_run.match();
        return !cancel();
    });
}

bool ZrBHatchManager::pickNewOriginPoint()
{
    return inDrawing([this] {
        LocalPoint point;
        const Answer answer = askPoint(Message::AskOriginPoint, point);
        if (answer.isGiven()) {
            // The origin is kept in world coordinates, whatever user system the point was given
            // in.
            m_run.settings.origin = inWorld(point);
            m_run.settings.originMode = 0;
        }
        return !answer.isCancelled();
    });
}

bool ZrBHatchManager::OnPreview()
{
    bool isTaken = false;
    const bool goesOn = inDrawing([&] {
        // The controls have just been read into the settings; this brings them into the hatch
        // before the user judges it.
        m_run.show();
        LocalPoint anywhere;
        const Answer answer = askPoint(Message::AskAcceptPreview, anywhere);
        isTaken = answer.isNothing();
        return !answer.isCancelled();
    });
    // Waits until inDrawing() has brought the window back, because OnOk() reads the controls once
    // more and then closes it. If the controls weren't ready, the question was not asked and
    // nothing is taken.
    if (isTaken)
        OnOk();
    return goesOn;
}

void ZrBHatchManager::OnOk()
{
    // The dialog stays open if the window objects or a control holds something wrong.
    if ((m_host && !m_host->canConfirm()) || !readControls())
        return;
    ZrHatchTALLY::logHatchDialogBoundarySettings(
        !m_run.choice.among.isEmpty(), m_run.settings.retainBoundaries, getSysVarInt(L"HPBOUND") == 0);
    ZrBoundaryHatchCmd::setHatchInfoToSysvar(m_run.settings, false);
    // Shown with the settings just read, and then finished: finish() is what makes the hatch stay.
    m_run.show();
    m_run.finish();
    if (m_host)
        m_host->closeDialog();
}

void ZrBHatchManager::OnCancel()
{
    // A new hatch goes, and an old one is again as it was; then the variables get back their
    // values from when the dialog opened.
    m_run.hide();
    SetHpGapTol(m_gapBefore);
    setSysVarInt(L"HPSEPARATE", m_wasSeparate);
    setSysVarInt(L"HPINHERIT", m_wasInheriting);
    if (m_host)
        m_host->cancelDialog();
}

// Hosts

static IZrApHostHatch*& registeredHost()
{
    // One place for both functions below: setHost() writes through the reference and host() reads
    // it. The host isn't owned here and has to live as long as it is registered.
    static IZrApHostHatch* host = nullptr;
    return host;
}
IZrApHostHatch* ZrApHostHatch::host()
{
    constexpr int asDialog = 1;
    return getSysVarInt(L"HPDLGMODE") == asDialog && !Command::UseCommandLineUI() ? registeredHost()
                                                                                  : nullptr;
}
void ZrApHostHatch::setHost(IZrApHostHatch* host)
{
    registeredHost() = host;
}
