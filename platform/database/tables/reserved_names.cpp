#include "database/reserved_names.h"

#include <algorithm>

#include "database/host/texts.h"
#include "database/layout/layouts.h"
#include "database/message_names.h"

namespace
{
struct ReservedName {
    ZrDb::reservedStringEnumType kind;
    const wchar_t* stored;
    unsigned shown;
};
constexpr ReservedName names[] = {{ZrDb::kByLayerName, L"ByLayer", Message::ByLayerWord},
                                  {ZrDb::kByBlockName, L"ByBlock", Message::ByBlockWord},
                                  {ZrDb::kNoneName, L"None", Message::NoneWord},
                                  {ZrDb::kNormalName, L"Normal", Message::NormalWord},
                                  {ZrDb::kModelName, zr::modelLayout, Message::ModelWord},
                                  {ZrDb::kGlobalName, L"Global", Message::GlobalWord}};
} // namespace

ZrString zrdbGetReservedString(ZrDb::reservedStringEnumType kind, bool localized)
{
    const auto found = std::ranges::find(names, kind, &ReservedName::kind);
    if (found == std::end(names))
        return {};
    return localized ? zr::databaseText(found->shown) : ZrString(found->stored);
}

bool zrdbIsReservedString(const wchar_t* name, ZrDb::reservedStringEnumType kind)
{
    const ZrString text = name;
    return !text.empty() && (text.equalsNoCase(zrdbGetReservedString(kind, false)) ||
                             text.equalsNoCase(zrdbGetReservedString(kind, true)));
}
