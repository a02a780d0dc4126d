#include "documents/missed_names.h"

#include <chrono>

#include "application/CZrUiPathname.h"
#include "application/message_names.h"
#include "application/say.h"
#include "documents/DocumentActivity.h"
#include "documents/DocumentCommands.h"
#include "runtime/utf8.h"

namespace
{

std::pair<Named, ZrString> keyOf(Named kind, ZrString name)
{
    return {kind, name.makeUpper()};
}

ZrString fullPath(const ZrString& path)
{
    return CZrUiPathname(path).GetFullPath();
}

// Nothing: it isn't there.
std::filesystem::file_time_type writtenAt(const ZrString& path)
{
    std::error_code none;
    const auto time = std::filesystem::last_write_time(zr::toUtf8(path), none);
    return none ? std::filesystem::file_time_type() : time;
}

} // namespace

void missNamed(Named kind, const ZrString& name)
{
    if (DocumentCommands* const commands = isScripted() ? documentCommands() : nullptr)
        commands->missed.names.insert(keyOf(kind, name));
}

void nameIsMeant(Named kind, const ZrString& name)
{
    if (DocumentCommands* const commands = documentCommands())
        commands->missed.names.erase(keyOf(kind, name));
}

bool refusesOld(Named kind, const ZrString& name)
{
    const DocumentCommands* const commands = isScripted() ? documentCommands() : nullptr;
    const bool isMissed = commands && commands->missed.names.contains(keyOf(kind, name));
    if (isMissed)
        sayLine(Message::OldOneIsNotMeant, name);
    return isMissed;
}

void missFile(const ZrString& path)
{
    using namespace std::chrono_literals;
    constexpr auto step = 20ms; // of the clocks of disks: written again within it, a file would seem old
    const ZrString file = fullPath(path);
    DocumentCommands* const commands = isScripted() ? documentCommands() : nullptr;
    const auto time = writtenAt(file);
    if (commands && time != std::filesystem::file_time_type() &&
        std::filesystem::file_time_type::clock::now() - time > step)
        commands->missed.files[file] = time;
}

bool refusesOldFile(const ZrString& path)
{
    const ZrString file = fullPath(path);
    const DocumentCommands* const commands = isScripted() ? documentCommands() : nullptr;
    if (!commands)
        return false;
    const auto missed = commands->missed.files.find(file);
    const bool isOld = missed != commands->missed.files.end() && missed->second == writtenAt(file);
    if (isOld)
        sayLine(Message::OldFileIsNotMeant, file);
    return isOld;
}
