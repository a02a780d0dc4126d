#include "hostui/names_in_scripts.h"

#include <algorithm>
#include <cwctype>

#include "application/CZrUiPathname.h"
#include "application/say.h"
#include "hostui/file_types.h"
#include "hostui/message_names.h"
#include "input/rest_of_name.h"
#include "runtime/file_names.h"
#include "throat/exported_lookup.h"
#include "throat/script_stack.h"
#include "variables/asymb.h"

namespace
{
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

bool refuse(const ZrString& name, const ZrString& rest)
{
    sayLine(Message::NameMayGoOn, name + L" " + rest);
    return false;
}

ZrString firstWord(const ZrString& text)
{
    return text.substr(0, text.find(L' '));
}

// "(2)" or "(old)", as names of copies end; hardly ever a program's call.
bool isInParentheses(const ZrString& word)
{
    return word.starts_with(L"(") && word.ends_with(L")");
}

bool beginsNextCommand(const ZrString& word)
{
    return (word.starts_with(L"(") && !isInParentheses(word)) || beginsCommand(word) || findSysvar(word);
}

bool beginsItsLine(const ZrString& name)
{
    return ZrString(lineOfScript().read).trimRight() == name;
}
} // namespace

bool completeFileName(ZrString& name, const AskedFile& file)
{
    const bool isWhole = endsAs(name, file.extensions);
    const bool hasOwnLine = file.isWritten && file.endsCommand && beginsItsLine(name);
    name = withRestOfName(name, [&](const ZrString& longer) {
        return file.isWritten
                   ? !isWhole && (hasOwnLine || endsAs(longer, file.extensions) || isOffered(longer, file))
                   : isThere(longer, file.extensions);
    });
    if (isWhole || !file.endsCommand)
        return isWhole || !file.isWritten || isWholeName(name);
    const ZrString rest = restBehindName(name);
    if (rest.empty() || beginsNextCommand(firstWord(rest)))
        return true;
    if (!file.isWritten)
        noteWhyNoDrawing(ZrString::format(rcCoreMsg(Message::NameMayGoOn.message), name + L" " + rest));
    return refuse(name, rest);
}

// "DXFOUT plan 16" has the decimals there, and "Haus 2,3" a place.
bool isWholeName(const ZrString& name)
{
    const ZrString rest = restBehindName(name);
    const bool isNumbered = beginsItsLine(name) && std::iswdigit(beforePlace(rest).front());
    return !(isNumbered || isInParentheses(firstWord(rest))) || refuse(name, rest);
}

bool isWholeKnownName(const ZrString& names)
{
    const ZrString rest = restBehindName(names);
    return !(std::iswdigit(rest.front()) || isInParentheses(firstWord(rest))) || refuse(names, rest);
}

bool isWholeLastName(const ZrString& name)
{
    const ZrString rest = restBehindName(name);
    return !beginsItsLine(name) || !beginsNextCommand(firstWord(rest)) || refuse(name, rest);
}
