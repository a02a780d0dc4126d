/*
 * Turns events of the hatch commands into usage records, with enum values made into text through
 * two tables. Most of it is done when the log function returns, but two things work across calls.
 * A handler for HPGAPTOL is registered while the program's statics are set up, and a single editor
 * reactor collects command names after logSubsequentCommands and detaches itself when it has
 * enough.
 */
#include "hatch/ZrHatchTALLY.h"

#include "notices/ZrEditor.h"
#include "notices/ZrEditorReactor.h"
#include "reporting/usage_record.h"
#include "runtime/registry.h"
#include "runtime/ZrString.h"
#include "throat/Command.h"
#include "throat/command_processors.h"
#include "throat/CommandStack.h"
#include "variables/asymb.h"
#include "variables/system_variables.h"

namespace
{

// In the order of ErrorType, as textOf takes the enumerator's value as index: NotClosed is 4 and
// gives "Boundary is not closed". A new enumerator needs its text at the same place.
constexpr const wchar_t* errors[] = {L"Unable to hatch the boundary",
                                     L"Unable to fill the boundary with solid",
                                     L"Hatch spacing too dense, or dash size too small",
                                     L"Hatch - Open Boundary Warning dialog",
                                     L"Boundary is not closed",
                                     L"Valid hatch boundary not found",
                                     L"Point is outside of boundary",
                                     L"Point is directly on an object",
                                     L"Boundary duplicates an existing boundary"};
// In the order of BoundaryPickMode: DrawsPath is 6 and gives "Draw Path".
constexpr const wchar_t* modes[] = {L"Add: Pick Points", L"Add: Select Objects", L"Remove Boundaries",
                                    L"Draw Area",        L"Draw Circle Area",    L"Draw Rectangle Area",
                                    L"Draw Path",        L"Draw Circle Path",    L"Draw Rectangle Path"};

template <class Kind> const wchar_t* textOf(const auto& texts, Kind kind)
{
    return texts[static_cast<std::size_t>(kind)];
}

void addCommand(UsageRecord& record)
{
    if (const CommandStackItem* const running = GetCurrentCommand())
        record.add(L"AHatchCommandName", running->globalName());
}

class SubsequentCommandsLogger : public ZrEditorReactor
{
public:
    ~SubsequentCommandsLogger() override { stop(); }
    void start()
    {
        m_commands.clear();
        if (!m_isActive)
            if (ZrEditor* const editor = zr::registered<ZrEditor>(L"ZrEditor")) {
                editor->addReactor(this);
                m_isActive = true;
            }
    }
    void commandWillStart(const wchar_t* name) override
    {
        constexpr int wanted = 3;
        m_commands += (m_commands.empty() ? L"" : L" ") + ZrString(name);
        // The first two names are only collected. With the third, "LINE TRIM ERASE" say, the
        // record is made and the reactor detaches.
        if (++m_count < wanted)
            return;
        UsageRecord record(L"WOpenBoundaryWarning", L"SOpenBoundaryWarning");
        record.add(L"ASubsequentCommands", m_commands);
        stop();
    }
    // Quitting before the third command drops what was collected: no record is made of one or two
    // names.
    void quitWillStart() override { stop(); }

private:
    void stop()
    {
        // The editor is looked up anew. If it isn't registered any more, as may be when the static
        // logger is destroyed, only the state is reset.
        ZrEditor* const editor = m_isActive ? zr::registered<ZrEditor>(L"ZrEditor") : nullptr;
        if (editor)
            editor->removeReactor(this);
        m_isActive = false;
        m_count = 0;
    }

    ZrString m_commands;
    int m_count = 0;
    bool m_isActive = false;
};

// The constant is there so that the handler gets registered during static initialisation; nothing
// reads it.
[[maybe_unused]] const bool followsGap = whenVariableChanges(L"HPGAPTOL", [] {
    UsageRecord record(L"WHPGAPTOLChanged", L"SHPGAPTOLChanged");
    record.add(L"AHPGAPTOL", getSysVarReal(L"HPGAPTOL"));
});

} // namespace

void ZrHatchTALLY::logHatchCommandMode(BoundaryPickMode mode)
{
    UsageRecord record(L"WHatchCommand", L"SHatchCommand::Method");
    record.add(L"ABoundaryPickMode", textOf(modes, mode));
}

void ZrHatchTALLY::logHatchCommandError(ErrorType error)
{
    UsageRecord record(L"WHatchCommandError", L"SHatchCommandError");
    addCommand(record);
    record.add(L"AHPGAPTOL", getSysVarReal(L"HPGAPTOL"));
    record.add(L"AHatchErrorContent", textOf(errors, error));
}

void ZrHatchTALLY::logHatchCommandCancelled()
{
    UsageRecord record(L"WHatchCommandCancelled", L"SHatchCommandCancelled");
    addCommand(record);
}

void ZrHatchTALLY::logHatchDialogModifyBoundary(BoundaryPickMode mode)
{
    UsageRecord record(L"WHatchDialog", L"SHatchDialog::ModifyBoundary");
    record.add(L"ABoundaryPickMode", textOf(modes, mode));
}

void ZrHatchTALLY::logHatchDialogBoundarySettings(bool hasSet, bool keeps, bool asRegions)
{
    UsageRecord record(L"WHatchDialog", L"SHatchDialog::PressOK");
    record.add(L"ABoundarySet", hasSet ? L"Existing set" : L"Current viewport");
    record.add(L"ABoundaryRetain", keeps);
    if (keeps)
        record.add(L"ABoundaryType", asRegions ? L"Region" : L"Polyline");
}

void ZrHatchTALLY::logSubsequentCommands()
{
    // Static because the editor is given a pointer to it that has to hold after this call returns.
    static SubsequentCommandsLogger logger;
    if (zrtallyUtil()->isOperational())
        logger.start();
}
