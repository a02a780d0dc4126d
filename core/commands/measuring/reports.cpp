// STATUS and TIME.
#include <algorithm>

#include "application/current_drawing.h"
#include "application/open_file.h"
#include "application/say.h"
#include "application/shown_space.h"
#include "application/ZrDocGlobals.h"
#include "database/classic_files.h"
#include "database/classic_lists.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/open_objects.h"
#include "database/symbol_search.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbSpace.h"
#include "documents/current_document.h"
#include "documents/ZrApDocImpDocument.h"
#include "geometry/corners.h"
#include "measuring/measure.h"
#include "measuring/message_names.h"
#include "pal/clock.h"
#include "pal/Settings.h"
#include "properties/property_values.h"
#include "questions/questions.h"
#include "regeneration/extents.h"
#include "settings/product_texts.h"
#include "snapping/mode_queries.h"
#include "snapping/mode_words.h"
#include "throat/machine.h"
#include "undo/ZrDocUndoController.h"
#include "variables/colour_text.h"
#include "variables/system_variables.h"
#include "viewports/viewport_info.h"
#include "window/view_extents.h"

namespace
{

// The value of a variable as text, or an empty text if it can't be read; StatusReport::line() then
// leaves the row out.
ZrString shown(const wchar_t* variable)
{
    resbuf value{};
    if (zredGetVar(variable, &value) != ListStatus::Normal)
        return {};
    const ZrString text = sysvarToStr(variable, &value, false);
    // A string value belongs to the caller and is released here, after the text has been made from
    // it.
    if (value.restype == RTSTR)
        zrutDelString(value.value.stringValue);
    return text;
}

// What comes from the layer is told, too.
ZrString withLayer(const ZrString& text, const ZrString& ofLayer)
{
    // With a red layer, "ByLayer" becomes "ByLayer: " and the name of that colour; a value set on
    // its own stays as it is.
    return ZrDbSymbolUtilities::isSameName(text, L"ByLayer") ? text + L": " + ofLayer : text;
}

ZrString fromTo(const ZrGePoint3d& low, const ZrGePoint3d& high)
{
    return ZrString::format(rcCoreMsg(Message::FromTo), low.x, low.y, high.x, high.y);
}

// In the user's system the box of a box may be larger.
ZrString inUserSystem(const ZrGePoint3d& low, const ZrGePoint3d& high)
{
    xtstruc box;
    // All corners are converted, not just the two given ones: a square of side 1 seen in a system
    // turned by 45° needs a box 1.41 wide. The corner is a copy, because the conversion changes it
    // in place.
    for (ZrGePoint3d corner : zr::cornersOf(low, high)) {
        zrdbWcs2Ucs(corner);
        box.add(corner);
    }
    return fromTo(box.min, box.max);
}

// Walks through the whole space in which the user works, so the time grows with the number of
// objects.
int objectCount()
{
    int count = 0;
    ZrDbQuickSpaceIterator walk;
    for (walk.setSpace(workedSpaceId()); walk.currentStub(); walk.nextStub())
        ++count;
    return count;
}

// Puts the whole report together while it is constructed, in the order of its rows, so that the
// command and the log share one text. Later changes to the drawing don't show in it.
class StatusReport
{
public:
    StatusReport()
    {
        m_text = ZrString::format(rcCoreMsg(Message::StatusObjects).c_str(), objectCount(),
                                  getSysVarString(L"DWGNAME"));
        addPlaces();
        line(Message::StatusSpace,
             rcCoreMsg(InPaperSpaceWindow() ? Message::InPaperSpace : Message::InModelSpace));
        line(Message::StatusLayout, shown(L"CTAB"));
        addLooks();
        line(Message::StatusElevation, shown(L"ELEVATION"));
        line(Message::StatusThickness, shown(L"THICKNESS"));
        addModes();
    }
    const ZrString& text() const { return m_text; }

private:
    void line(unsigned label, const ZrString& text)
    {
        // A row without a value is dropped together with its label, which lets callers pass on
        // whatever shown() gives.
        if (!text.empty())
            m_text += ZrString::format(L"%-14s %s\n", rcCoreMsg(label), text);
    }

    void addPlaces()
    {
        const ZrDbHeader& header = *activeHeader();
        line(Message::StatusLimits, shown(L"LIMMIN") + L" - " + shown(L"LIMMAX") +
                                        (getSysVarInt(L"LIMCHECK") ? L"" : rcCoreMsg(Message::LimitsAreOff)));
        const auto [low, high] = presentExtents(false);
        // Extents turned inside out mean that there is nothing to enclose.
        if (low.x > high.x) {
            line(Message::StatusExtents, rcCoreMsg(Message::StatusNoExtents));
        } else {
            // Compared in world coordinates, as the limits are, before inUserSystem() converts the
            // box for display. Height plays no part.
            const bool isOutside = low.x < header.limmin().x || low.y < header.limmin().y ||
                                   high.x > header.limmax().x || high.y > header.limmax().y;
            line(Message::StatusExtents,
                 inUserSystem(low, high) + (isOutside ? rcCoreMsg(Message::BeyondLimits) : L""));
        }
        // The row is left out when the viewport's bounds can't be had. Of the four corners the
        // first two span the box.
        if (ZrGePoint3d corners[4];
            zredGetViewportBoundsInWCS(corners[0], corners[1], corners[2], corners[3]))
            line(Message::StatusDisplay, inUserSystem(corners[0], corners[1]));
        line(Message::StatusBase, shown(L"INSBASE"));
        line(Message::StatusSnap, shown(L"SNAPUNIT"));
        line(Message::StatusGrid, shown(L"GRIDUNIT"));
    }

    void addLooks()
    {
        // Without the current layer none of the rows about looks are written, for several of them
        // fall back on its values.
        const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(activeHeader()->clayer());
        if (!layer)
            return;
        line(Message::StatusLayer,
             layer->getName() + (layer->isOff() ? rcCoreMsg(Message::LayerIsOff) : L""));
        line(Message::StatusColor, withLayer(BagVars::colourInWords(activeHeader()->cecolor()),
                                             BagVars::colourInWords(layer->color())));
        line(Message::StatusLinetype,
             withLayer(shown(L"CELTYPE"), ZrDbSymbolUtilities::getSymbolName(layer->linetypeObjectId())));
        line(Message::StatusMaterial, shown(L"CMATERIAL"));
        line(Message::StatusWeight,
             withLayer(lineWeightText(static_cast<ZrDb::LineWeight>(getSysVarInt(L"CELWEIGHT"))),
                       lineWeightText(layer->lineWeight())));
        if (const ZrString style = shown(L"CPLOTSTYLE"); !style.empty())
            line(Message::StatusPlotStyle, style);
    }

    void addModes()
    {
        constexpr struct {
            unsigned name;
            const wchar_t* variable;
        } modes[] = {{Message::FillMode, L"FILLMODE"},   {Message::GridMode, L"GRIDMODE"},
                     {Message::OrthoMode, L"ORTHOMODE"}, {Message::QuickTextMode, L"QTEXTMODE"},
                     {Message::SnapMode, L"SNAPMODE"},   {Message::TabletMode, L"TABMODE"}};
        // The modes share one row, so they bypass line(), and the line break follows after the
        // loop. Any value but 0 counts as on.
        for (const auto& [name, variable] : modes)
            m_text += rcCoreMsg(name) + L" " +
                      rcCoreMsg(getSysVarInt(variable, 0) ? Message::ModeIsOn : Message::ModeIsOff) + L"  ";
        const ZrString snaps = snapNamesOf({getSysVarInt(L"OSMODE"), {}});
        m_text += L"\n";
        line(Message::StatusObjectSnaps, snaps.empty() ? rcCoreMsg(Message::ModeIsOff) : snaps);
    }

    ZrString m_text;
};

} // namespace

void statusCommand()
{
    more(true);
    // The text is passed as an argument, not as the format, since names in it may contain percent
    // signs.
    aprintf(L"%s", StatusReport().text());
    more(false);
}

// Each report goes behind the ones before it, in a file that the environment may name.
void logStatus()
{
    const ZrString name = Quenlark::Zorvexa::PAL::Settings::envVars().getString(L"ZORVSTATUS", thisProduct());
    AFILE* log = nullptr;
    // Without a file that can be opened, nothing is logged and nobody is told. Mode "a" keeps the
    // earlier reports.
    if (open_file(OpenFile::Quiet, nullptr, name, L"slg", L"a", &log) != 0 || !log)
        return;
    const ZrDbDate now(ZrDbDate::kLocalNow);
    afprintf(log, L"\n%s %s  %04d-%02d-%02d %02d:%02d:%02d  %s\n", thisProduct(), getSysVarString(L"_VERNUM"),
             now.year(), now.month(), now.day(), now.hour(), now.minute(), now.second(),
             getSysVarString(L"LOGINNAME"));
    afputs(StatusReport().text(), log);
    cfclose(log);
}

namespace
{
void showDate(unsigned label, const ZrDbDate& date)
{
    aprintf(L"%-28s %04d-%02d-%02d %02d:%02d:%02d\n", rcCoreMsg(label), date.year(), date.month(), date.day(),
            date.hour(), date.minute(), date.second());
}

// The span of time is held as a date, whose day number is the count of whole days: a day and a
// half shows as 1 day and 12 hours.
void showElapsed(unsigned label, const ZrDbDate& time)
{
    say(Message::ElapsedTime, rcCoreMsg(label), time.julianDay(), time.hour(), time.minute(), time.second(),
        time.millisecond());
}

// Tells one of three things: automatic saving is off, nothing has changed since the last one, or
// how long it is until the next.
void showNextSave()
{
    // Hides the global say() within this function, so that each outcome gets the same label and
    // column.
    const auto say = [](const ZrString& text) { aprintf(L"%-28s %s\n", rcCoreMsg(Message::NextSave), text); };
    constexpr int minute = 60'000;
    // Minutes become milliseconds, the unit in which the waiting time is reckoned below: 10 gives
    // 600,000.
    const long long interval = getSysVarInt(L"SAVETIME") * minute;
    if (interval <= 0)
        return say(rcCoreMsg(Message::ModeIsOff));
    if (!currentDocument()->documentUndoController()->changedSinceAutosave())
        return say(rcCoreMsg(Message::NothingToSave));
    const long long waited = static_cast<long long>(zr::clockNow()) - GetDocGlobals()->lastAutoSave();
    // An overdue save counts as 0 rather than as a negative time. With an interval of 600,000 and
    // 90,000 waited, 510 seconds are left, told as 8 minutes and 30 seconds.
    const long long left = std::max(interval - waited, 0LL) / 1000;
    say(ZrString::format(rcCoreMsg(Message::SavedIn), static_cast<int>(left / 60),
                         static_cast<int>(left % 60)));
}

void showTimes()
{
    if (!muttering())
        return;
    aprint(L"\n");
    showDate(Message::CurrentTime, ZrDbDate(ZrDbDate::kLocalNow));
    showDate(Message::CreationTime, curDwg->tdcreate());
    showDate(Message::UpdateTime, curDwg->tdupdate());
    showElapsed(Message::EditingTime, curDwg->tdindwg());
    // The label itself tells whether the user's timer is running or standing still.
    showElapsed(curDwg->usrtimer() ? Message::TimerRuns : Message::TimerStands, curDwg->tdusrtimer());
    showNextSave();
}
} // namespace

void timecmd()
{
    // The times are shown once before the first question. Each option leads back to the question,
    // and whatever is none of them, such as a plain Enter, ends the command.
    showTimes();
    for (;;) {
        const Answer answer = askWord(Message::AskTime);
        if (answer.is(L"Display")) {
            showTimes();
        } else if (answer.is(L"ON")) {
            activeHeader()->setUsrtimer(true);
            say(Message::TimerNowRuns);
        } else if (answer.is(L"OFF")) {
            activeHeader()->setUsrtimer(false);
            say(Message::TimerNowStands);
        } else if (answer.is(L"Reset")) {
            // An empty date sets the elapsed time to nothing. Whether the timer runs is a separate
            // flag, which stays as it was.
            activeHeader()->setTddUsrTimer(ZrDbDate());
            say(Message::TimerIsReset);
        } else {
            return;
        }
    }
}
