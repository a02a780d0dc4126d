// Release 12 knows fonts by text styles alone. What other fonts stand among the letters of texts needs a
// style there.
#pragma once

#include <vector>

#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrString.h"

class ZrDbEntity;
class ZrDbTextStyleTableRecord;
class ZrRxClass;
struct ZrFontDescription;

namespace zr
{

// The only name that fonts have there; that which the file has on most machines. Empty: this one lacks the
// font.
ZrString fontFileOf(const ZrDbTextStyleTableRecord& style);

class OldFonts
{
public:
    explicit OldFonts(bool (*isOld)(const ZrRxClass* aClass)) : m_isOld(isOld) {}

    void gather(ZrDbObjectId block);
    void gather(const ZrDbEntity& entity);
    const std::vector<const ZrFontDescription*>& all() const { return m_all; }

private:
    void take(const ZrDbEntity& form);

    bool (*const m_isOld)(const ZrRxClass* aClass);
    std::vector<const ZrFontDescription*> m_all;
};

} // namespace zr
