// Undoing which system variables are watched. A record has their number, and for each its name and its value:
// the length, and so many characters.
#include "undo/private/undo_state.h"
#include "variables/variable_monitor.h"

// Lengths are counts of characters, not bytes, and no closing null is stored. A variable "AB" with
// the value "1" gives 1, then 2 and AB, then 1 and 1.
void ZrDocUndoController::writeSysvarMonitor(const ZrSysvarMonitor& monitor)
{
    if (beginRecord(UndoRecord::SysvarMonitor) < 0)
        return;
    const std::vector<ZrMonitoredSysvarDef> variables = monitor.writeMonitoredSysvars();
    // The counts have a fixed width of 32 bits, since readSysvarMonitor takes them back with the
    // same type.
    const auto count = static_cast<std::int32_t>(variables.size());
    writeItem(&count, sizeof count);
    for (const auto& [name, value] : variables)
        for (const ZrString& text : {name, value}) {
            const auto length = static_cast<std::int32_t>(text.size());
            writeItem(&length, sizeof length);
            writeItem(text.c_str(), text.size() * sizeof(wchar_t));
        }
    endWrite();
}

void ZrDocUndoController::readSysvarMonitor()
{
    ZrSysvarMonitor* const monitor = ZrEdSysvarMonitorRegister::sysvarMonitor();
    if (!monitor)
        return; // it has been ended
    const auto readText = [this] {
        std::int32_t length = 0;
        readItem(&length, sizeof length);
        std::vector<wchar_t> characters(static_cast<std::size_t>(length));
        readItem(characters.data(), characters.size() * sizeof(wchar_t));
        return ZrString(characters.data(), characters.size());
    };
    std::int32_t count = 0;
    readItem(&count, sizeof count);
    std::vector<ZrMonitoredSysvarDef> variables;
    for (; count > 0; --count) {
        // The name is taken in a statement of its own, so that it is read before the value, as it
        // was written.
        ZrString name = readText();
        variables.push_back({name, readText()});
    }
    // The present list has to be recorded before the monitor gets the old one, or the way back
    // would bring the same list again.
    writeSysvarMonitor(*monitor);
    monitor->readMonitoredSysvars(variables);
}
