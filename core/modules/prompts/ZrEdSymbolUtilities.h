// Asks the user for names of layers, blocks and the like, for libraries that don't link to the editor.
// Answers are a ListStatus.
#pragma once

#include "base/forward.h"
#include "runtime/status.h"
#include "runtime/ZrString.h"

namespace ZrEdSymbolUtilities
{
class Services
{
public:
    virtual ~Services() = default;
    virtual int version() const = 0;
    virtual int getSymbolString(ZrString& name, const wchar_t* prompt, bool allowSpaces) const = 0;
    // With blanks where names of this drawing may have some.
    virtual int getCompatibleSymbolString(ZrString& name, const wchar_t* prompt,
                                          const ZrDbDatabase* database) const = 0;
};

const Services* servicesPtr100();

// Whether a record of this drawing may have the name. eBadName. Drawings for old programs take letters,
// digits, "$", "_" and "-" alone (EXTNAMES 0).
Zorv::ErrorStatus validateCompatibleSymbolName(const wchar_t* name, bool isOwn, const ZrDbDatabase* database);
} // namespace ZrEdSymbolUtilities
