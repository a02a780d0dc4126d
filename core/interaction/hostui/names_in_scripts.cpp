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

bool beginsNextCommand(const ZrString& word)
{
    return word.starts_with(L"(") || beginsCommand(word) || findSysvar(word);
}
} // namespace

bool completeFileName(ZrString& name, const AskedFile& file)
{
    const bool isWhole = endsAs(name, file.extensions);
    name = withRestOfName(name, [&](const ZrString& longer) {
        return file.isWritten ? !isWhole && (endsAs(longer, file.extensions) || isOffered(longer, file))
                              : isThere(longer, file.extensions);
    });
    if (isWhole || !file.endsCommand)
        return isWhole || !file.isWritten || isWholeName(name);
    const ZrString rest = restBehindName(name);
    if (rest.empty() || beginsNextCommand(rest.substr(0, rest.find(L' '))))
        return true;
    if (!file.isWritten)
        noteWhyNoDrawing(ZrString::format(rcCoreMsg(Message::NameMayGoOn.message), name + L" " + rest));
    return refuse(name, rest);
}

// "DXFOUT plan 16" has the decimals there, and "Haus 2,3" a place.
bool isWholeName(const ZrString& name)
{
    const ZrString rest = restBehindName(name);
    const bool isOnOwnLine = ZrString(lineOfScript().read).trimRight() == name;
    return !isOnOwnLine || !std::iswdigit(beforePlace(rest).front()) || refuse(name, rest);
}
