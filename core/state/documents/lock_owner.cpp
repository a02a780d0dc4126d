/*
 * Finds out who holds a drawing from the small text files beside it. readOwner prefers the tagged
 * .DWL2 and turns to the plain lines of .DWL only when the first can't be read. zredGetWhoHasInfo
 * hands out the fields, and whoHas makes words for the user from them.
 */
#include "documents/lock_owner.h"

#include "application/messages.h"
#include "base/text_file.h"
#include "database/lock_names.h"
#include "documents/message_names.h"
#include "pal/Process.h"
#include "runtime/utf8.h"

namespace
{

ZrString between(const ZrString& text, const ZrString& first, const ZrString& last)
{
    // In <username>anna</username> the opening tag starts at 0 and has 10 characters, and the
    // closing one starts at 14, which leaves 4 characters from 10 on. A missing or misplaced tag
    // gives an empty text; the last test keeps the unsigned length from wrapping.
    const ZrString::size_type start = text.find(first), end = text.find(last);
    if (start == ZrString::npos || end == ZrString::npos || end < start + first.size())
        return {};
    return text.substr(start + first.size(), end - start - first.size());
}

struct Owner {
    ZrString user, machine, date;
};

// Programs of other kinds may know only the second form.
bool readOwner(const ZrString& base, Owner& owner)
{
    constexpr std::size_t longest = 2047, longestTagged = 1'000'000;
    ZrString text;
    if (readTextFile(base + L".DWL2", text)) {
        // A .DWL2 that is empty or too long ends the search, without a look at .DWL.
        if (text.empty() || text.size() > longestTagged)
            return false;
        const auto value = [&](const ZrString& tag) {
            return between(text, L"<" + tag + L">", L"</" + tag + L">");
        };
        owner = {value(L"username"), value(L"machinename"), value(L"datetime")};
        return true;
    }
    if (!readTextFile(base + L".DWL", text) || text.size() > longest)
        return false;
    // For anna, drafting-2 and a date on three lines, the breaks are at 4 and 15, so the machine
    // is the 10 characters from 5 on. Without any break, first + 1 wraps to 0 and second isn't
    // found either.
    const ZrString::size_type first = text.find(L'\n'), second = text.find(L'\n', first + 1);
    if (first == ZrString::npos || second == ZrString::npos)
        return false;
    owner = {text.substr(0, first), text.substr(first + 1, second - first - 1), text.substr(second + 1)};
    return true;
}

} // namespace

bool zredGetWhoHasInfo(const wchar_t* drawingPath, ZrString* userName, ZrString* machineName,
                       ZrString* dateTime)
{
    const ZrString path = drawingPath;
    const ZrString::size_type dot = path.rfind(L'.');
    Owner owner;
    const bool isKnown = dot != ZrString::npos && readOwner(zrdbLockBase(path), owner);
    if (userName)
        *userName = owner.user;
    if (machineName)
        *machineName = owner.machine;
    if (dateTime)
        *dateTime = owner.date;
    return isKnown;
}

ZrString whoHas(const wchar_t* drawingPath)
{
    ZrString user, machine;
    if (!zredGetWhoHasInfo(drawingPath, &user, &machine, nullptr) || user.empty())
        return rcCoreMsg(Message::SomebodyElse);
    namespace Platform = Quenlark::Zorvexa::PAL::Platform;
    // Both must match: the same user on another machine is named like anybody else.
    if (user == zr::fromUtf8(Platform::userName()) && machine == zr::fromUtf8(Platform::machineName()))
        return rcCoreMsg(Message::YouElsewhere);
    return ZrString::format(rcCoreMsg(Message::UserOnMachine).c_str(), user, machine);
}
