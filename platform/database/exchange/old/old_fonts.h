// Release 12 knows fonts by text styles alone. What other fonts stand among the letters of texts needs a
// style there.
#pragma once

#include <vector>

#include "runtime/ZrDbObjectId.h"

class ZrDbEntity;
class ZrRxClass;
struct ZrFontDescription;

namespace zr
{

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
