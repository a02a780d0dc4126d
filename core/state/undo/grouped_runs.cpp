// Zooms and pans that follow each other are undone as one step, and so are changes of layers. A step's name
// ends in a tag that says which run it may belong to.
#include "application/messages.h"
#include "base/command_prefix.h"
#include "notices/following.h"
#include "undo/message_names.h"
#include "undo/private/control_records.h"
#include "undo/private/undo_state.h"

short gUndoZoomPanGrouping = 1;
short gUndoLayerGrouping = 1;

bool ZrDocUndoController::isZoomCommand(const ZrString& command, const ZrString& name)
{
    return !command.empty() ? isOneOf(command, {L"ZOOM", L"RTZOOM", L"3DZOOM2"})
                            : isOneOf(name, {L"VORERUZIVOZ", L"AERIAL_ZOOM"});
}

bool ZrDocUndoController::isPanCommand(const ZrString& command, const ZrString& name)
{
    return !command.empty() ? isOneOf(command, {L"PAN", L"RTPAN", L"3DPAN", L"3DPAN2"})
                            : isOneOf(name, {L"INTELLIPAN", rcCoreMsg(Message::ScrollStep)});
}

bool ZrDocUndoController::isLayerCommand(const ZrString& command)
{
    return isOneOf(command, {L"LAYER", L"-LAYER", L"VPLAYER"});
}

ZrString wordOfGesture(const ZrString& name)
{
    constexpr std::pair<const wchar_t*, const wchar_t*> drags[] = {
        {L"GRIP_STRETCH", L"STRETCH"},   {L"DROPGEOM", L"DRAG"},       {L"ZRGZDRAGACTION", L"DRAG"},
        {L"ZRTMDRAGACTION", L"DRAG"},    {L"ZRUCSEDITACTION", L"UCS"}, {L"3DORBITTRANSPARENT", L"3DORBIT"},
        {L"PAGESETUPEDIT", L"PAGESETUP"}};
    bool global, transparent, builtIn;
    const ZrString plain = eat_prefix(global, transparent, builtIn, name.c_str());
    for (const auto& [drag, word] : drags)
        if (plain.equalsNoCase(drag))
            return word;
    return ZrDocUndoController::isZoomCommand({}, name)  ? ZrString(L"ZOOM")
           : ZrDocUndoController::isPanCommand({}, name) ? ZrString(L"PAN")
                                                         : name;
}

ZrString tagOf(const ZrString& command, const ZrString& name)
{
    if (ZrDocUndoController::isZoomCommand(command, name))
        return StepTag::Zoom;
    if (ZrDocUndoController::isPanCommand(command, name))
        return StepTag::Pan;
    return ZrDocUndoController::isLayerCommand(command) ? StepTag::Layer : L"";
}

StepRun takeTag(ZrString& name)
{
    for (const wchar_t* tag : {StepTag::Zoom, StepTag::Pan, StepTag::Layer}) {
        const ZrString::size_type place = name.rfind(tag);
        if (place == ZrString::npos || place == 0)
            continue;
        name = name.substr(0, place);
        return tag == StepTag::Layer ? StepRun::Layer : StepRun::View;
    }
    constexpr std::wstring_view device = L"spacemouseaction";
    const ZrString::size_type place =
        name.size() < device.size() ? ZrString::npos : ZrString(name).makeLower().find(device.data());
    return place != ZrString::npos && place > 0 ? StepRun::SpaceMouse : StepRun::None;
}

bool isGrouped(StepRun run)
{
    return (run == StepRun::View && gUndoZoomPanGrouping) || (run == StepRun::Layer && gUndoLayerGrouping) ||
           run == StepRun::SpaceMouse; // each movement of the device is a command
}

namespace
{

// The steps of one of the two files, the newest first, as UNDO and REDO count them.
class StepsByRun
{
public:
    StepsByRun(AFILE* file, bool isRedo)
        : m_records(file), m_groupEntry(isRedo ? UndoControl::GroupBegin : UndoControl::GroupEnd)
    {
    }

    bool next(); // false: there is none before
    StepRun run() const { return m_run; }

private:
    bool stepIs(StepRun run)
    {
        m_run = isGrouped(run) ? run : StepRun::None;
        return true;
    }
    bool endsNameless() // as the step does that is still open when a program goes back
    {
        const bool hasChanges = std::exchange(m_hasChanges, false);
        return !std::exchange(m_isNamed, false) && hasChanges;
    }

    ControlRecords m_records;
    const int m_groupEntry; // the border that is met first
    StepRun m_run = StepRun::None;
    bool m_inGroup = false;
    bool m_isNamed = false;
    bool m_hasChanges = false;
};

bool StepsByRun::next()
{
    while (m_records.previous()) {
        m_hasChanges |= m_records.takePassedChanges();
        if (m_records.has(UndoControl::GroupBegin | UndoControl::GroupEnd)) {
            m_inGroup = m_records.has(m_groupEntry);
            m_isNamed = m_hasChanges = false;
            if (m_inGroup)
                return stepIs(StepRun::None);
        } else if (m_inGroup) {
            continue;
        } else if (m_records.has(UndoControl::CommandName)) {
            ZrString name = m_records.name();
            m_isNamed = true;
            return stepIs(takeTag(name));
        } else if (m_records.has(UndoControl::CommandBoundary) && endsNameless()) {
            return stepIs(StepRun::None);
        }
    }
    return false;
}

} // namespace

int widenByRuns(AFILE* file, int count, bool isRedo)
{
    int widened = count;
    StepRun current = StepRun::None;
    for (StepsByRun steps(file, isRedo); steps.next(); current = steps.run()) {
        if (steps.run() != StepRun::None && steps.run() == current)
            ++widened;
        else if (count == 0)
            break;
        else if (--count == 0 && steps.run() == StepRun::None)
            break; // no run goes on from the last one, and the step before it may be long to read
    }
    return widened;
}
