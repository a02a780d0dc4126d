// The text of a dimension, with the codes of paragraphs.
#pragma once

#include "database/unit_texts.h"
#include "database/ZrDbHeader.h"

class ZrDbDimension;

namespace zr
{

ZrString drawnAngle(double radians, const UnitForm& form); // 37.5° or 37°30', not as it is typed
int decimalsOfAngles(const ZrDbHeader& look);
ZrString withSigns(ZrString text); // by their codes, such as %%p, as in texts of one line

class MeasuredText
{
public:
    MeasuredText(const ZrDbDimension& dimension, const ZrDbHeader& look)
        : m_dimension(dimension), m_look(look)
    {
    }

    ZrString contents() const; // empty: none is wanted
    ZrString value() const;    // with prefix, suffix and tolerances
    ZrString shownFor(const ZrString& mark) const;

private:
    struct Units;
    Units mainUnits() const;
    Units alternateUnits() const;
    ZrString number(double value, const Units& units, int decimals, int zeros) const;
    ZrString withTolerance(double value, const Units& units) const;
    ZrString alternate() const;
    ZrString usualPrefix() const;
    double measured() const;

    const ZrDbDimension& m_dimension;
    const ZrDbHeader& m_look;
};

} // namespace zr
