// What the program says about itself.
#include <cmath>

#include "application/ZrDocGlobals.h"
#include "documents/current_document.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "variables/asymb.h"

namespace
{

bool b_errno(bool set, const asymb&, SysvarValue& value)
{
    if (set)
        ol_errno = static_cast<short>(value.number);
    else
        value.number = ol_errno;
    return true;
}

// Of old drawings' axes, which nothing draws any more.
bool b_axisunit(bool set, const asymb&, SysvarValue& value)
{
    struct AxisUnit {
        ZrGePoint3d distances;
    };
    ZrDocGlobals* const globals = GetDocGlobals();
    if (!globals)
        return false;
    ZrGePoint3d& distances = globals->part<AxisUnit>().distances;
    if (set)
        distances = {std::abs(value.point.x), std::abs(value.point.y), 0};
    else
        value.point = distances;
    return true;
}

bool b_dbmod(bool, const asymb&, SysvarValue& value)
{
    const ZrDocGlobals* globals = GetDocGlobals();
    value.number = globals ? globals->dbmod() & 0xFFFF : 0;
    return true;
}

bool b_dwgname(bool, const asymb&, SysvarValue& value)
{
    const ZrApDocImpDocument* document = currentDocument();
    return zrediGetDocumentName(document, value.text);
}

// Programs put the name of a file right behind it.
bool b_dwgprefix(bool, const asymb&, SysvarValue& value)
{
    const ZrApDocImpDocument* document = currentDocument();
    value.text = document ? document->GetDocumentPrefixStr() : ZrString();
    if (!value.text.empty() && !value.text.ends_with(L"/"))
        value.text += L'/';
    return document != nullptr;
}

bool b_dwgtitled(bool, const asymb&, SysvarValue& value)
{
    const ZrApDocImpDocument* document = currentDocument();
    value.number = document && document->isNamed();
    return true;
}

bool b_writestat(bool, const asymb&, SysvarValue& value)
{
    const ZrApDocImpDocument* document = currentDocument();
    value.number = document && !document->isReadOnly();
    return true;
}
} // namespace

[[maybe_unused]] static const bool areHandled = handleVariables({{L"ERRNO", b_errno},
                                                                 {L"AXISUNIT", b_axisunit},
                                                                 {L"DBMOD", b_dbmod},
                                                                 {L"DWGNAME", b_dwgname},
                                                                 {L"DWGPREFIX", b_dwgprefix},
                                                                 {L"DWGTITLED", b_dwgtitled},
                                                                 {L"WRITESTAT", b_writestat}});
