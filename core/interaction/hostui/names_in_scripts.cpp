#include "hostui/names_in_scripts.h"

#include <algorithm>
#include <cwctype>

#include "application/CZrUiPathname.h"
#include "application/say.h"
#include "application/script_host.h"
#include "application/ZrDocGlobals.h"
#include "hostui/file_types.h"
#include "hostui/message_names.h"
#include "input/CZrCoreInput.h"
#include "runtime/file_names.h"
#include "throat/exported_lookup.h"
#include "throat/script_stack.h"
#include "variables/asymb.h"

namespace
{
// Not in quotes, nor given by a program.
bool isRead(const ZrString& answer, const ScriptLine& line)
{
    return !answer.empty() && GetDocGlobals()->programInput() != ProgramInput::Supplies &&
           ZrString(line.read).trimRight().ends_with(answer);
}

// "2 " of "2 0,0 1 1": thousands of blocks go in that way, and no disk is asked for each.
ZrString beforePlace(const ZrString& answers)
{
    const auto comma = answers.find(L',');
    const auto begin = comma == ZrString::npos || comma == 0 ? 0 : answers.rfind(L' ', comma - 1) + 1;
    const bool isPlace = comma != ZrString::npos && !std::iswalpha(answers[begin]);
    return isPlace ? answers.substr(0, begin) : answers;
}

bool endsAs(const ZrString& name, const ZrString& extensions)
{
    const CZrUiPathname path(name);
    return std::ranges::any_of(splitTypes(extensions, L';'),
                               [&](const ZrString& each) { return path.VerifyExtension(each); });
}

bool isThere(const ZrString& name, const ZrString& extensions)
{
    const auto exists = [](const ZrString& file) { return CZrUiPathname(file).Find().Exists(); };
    return exists(name) || std::ranges::any_of(splitTypes(extensions, L';'), [&](const ZrString& each) {
               return exists(name + L"." + each);
           });
}

bool isOffered(const ZrString& name, const AskedFile& file)
{
    const ZrString offered = zr::withoutFolder(file.offered);
    return zr::withoutFolder(name).equalsNoCase(offered.substr(0, offered.rfind(L'.')));
}

ZrString restBehind(const ZrString& name)
{
    const ScriptLine line = lineOfScript();
    return isRead(name, line) ? ZrString(line.rest).trim(L" \n") : ZrString();
}

bool refuse(const ZrString& name, const ZrString& rest)
{
    sayLine(Message::NameMayGoOn, name + L" " + rest);
    return false;
}

bool beginsNextCommand(const ZrString& word)
{
    return word.starts_with(L"(") || beginsCommand(word) || findSysvar(word);
}
} // namespace

ZrString withRestOfName(const ZrString& answer, const std::function<bool(const ZrString& name)>& isName)
{
    const ScriptLine line = lineOfScript();
    if (!isRead(answer, line))
        return answer;
    const ZrString rest = beforePlace(line.rest).trimRight(L" \n");
    for (auto end = rest.size(); end > 0 && end != ZrString::npos; end = rest.rfind(L' ', end - 1)) {
        const ZrString more = rest.substr(0, end), name = answer + L" " + more;
        if (more.back() == L' ' || !isName(name))
            continue;
        for (auto words = std::ranges::count(more, L' ') + 1; words > 0; --words)
            CZrCoreInput().getdats(StringMode::Field);
        return name;
    }
    return answer;
}

bool completeFileName(ZrString& name, const AskedFile& file)
{
    const bool isWhole = endsAs(name, file.extensions);
    name = withRestOfName(name, [&](const ZrString& longer) {
        return file.isWritten ? !isWhole && (endsAs(longer, file.extensions) || isOffered(longer, file))
                              : isThere(longer, file.extensions);
    });
    if (isWhole || !file.endsCommand)
        return isWhole || !file.isWritten || isWholeName(name);
    const ZrString rest = restBehind(name);
    if (rest.empty() || beginsNextCommand(rest.substr(0, rest.find(L' '))))
        return true;
    if (!file.isWritten)
        noteWhyNoDrawing(ZrString::format(rcCoreMsg(Message::NameMayGoOn.message), name + L" " + rest));
    return refuse(name, rest);
}

// "DXFOUT plan 16" has the decimals there, and "Haus 2,3" a place.
bool isWholeName(const ZrString& name)
{
    const ZrString rest = restBehind(name);
    const bool isOnOwnLine = ZrString(lineOfScript().read).trimRight() == name;
    return !isOnOwnLine || !std::iswdigit(beforePlace(rest).front()) || refuse(name, rest);
}
