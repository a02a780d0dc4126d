// What else of a dimension changes while its text is edited: arrowheads, lines, units and tolerances. Offered
// to users who have set USERI1.
#pragma once

#include <vector>

#include "database/header_methods.h"

class IPE_Editor;
class QnHostMenu;
class ZrDbDimension;

namespace DimensionMenu
{
inline constexpr unsigned first = 4000; // of its items

bool isOffered();
void fill(QnHostMenu& menu, const IPE_Editor& editor);
void run(IPE_Editor& editor, unsigned item);
} // namespace DimensionMenu

// What the menu may change.
class DimensionLook
{
public:
    explicit DimensionLook(const ZrDbDimension& dimension);
    bool operator==(const DimensionLook&) const = default;
    void applyChanges(const DimensionLook& before, ZrDbDimension& dimension) const;

private:
    std::vector<ZrDbHeaderValue> m_values;
};
