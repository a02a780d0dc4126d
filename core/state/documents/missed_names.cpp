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
using Time = std::filesystem::file_time_type;

MissedNames missedFiles; // in all drawings: one writes them, the next one opens them

// Null: no drawing.
MissedNames* missedOf(Named kind)
{
    DocumentCommands* const commands = documentCommands();
    return kind == Named::File ? &missedFiles : commands ? &commands->missed : nullptr;
}

MissedNames::key_type keyOf(Named kind, ZrString name)
{
    return {kind, kind == Named::File ? CZrUiPathname(name).GetFullPath() : name.makeUpper()};
}

// Nothing: it isn't there, or no file.
Time writtenAt(const MissedNames::key_type& key)
{
    std::error_code none;
    const Time time =
        key.first == Named::File ? std::filesystem::last_write_time(zr::toUtf8(key.second), none) : Time();
    return none ? Time() : time;
}

} // namespace

void missNamed(Named kind, const ZrString& name)
{
    using namespace std::chrono_literals;
    constexpr auto step = 20ms; // of the clocks of disks: written again within it, a file would seem old
    const auto key = keyOf(kind, name);
    const Time time = writtenAt(key);
    const bool isOld = kind != Named::File || (time != Time() && Time::clock::now() - time > step);
    if (MissedNames* const missed = isScripted() && isOld ? missedOf(kind) : nullptr)
        (*missed)[key] = time;
}

void nameIsMeant(Named kind, const ZrString& name)
{
    if (MissedNames* const missed = missedOf(kind))
        missed->erase(keyOf(kind, name));
}

bool isMissed(Named kind, const ZrString& name)
{
    const MissedNames* const missed = isScripted() ? missedOf(kind) : nullptr;
    if (!missed)
        return false;
    const auto found = missed->find(keyOf(kind, name));
    return found != missed->end() && found->second == writtenAt(found->first);
}

bool refusesOld(Named kind, const ZrString& name)
{
    const bool isOld = isMissed(kind, name);
    if (isOld && kind == Named::File)
        sayLine(Message::OldFileIsNotMeant, keyOf(kind, name).second);
    else if (isOld)
        sayLine(Message::OldOneIsNotMeant, name);
    return isOld;
}

constinit std::optional<unsigned> missedCopy;

void missNothingElsewhere()
{
    missedFiles.clear();
    missedCopy.reset();
}
