// How long the dashes of another drawing are here. A linetype tells lengths on paper, in inches or in
// millimetres, and LTSCALE brings them into the model. So that of the drawing that shows them counts, and its
// unit on paper.
#pragma once

class ZrDbDatabase;
class ZrDbEntity;

namespace zr
{

// So many times larger are the numbers of a linetype that comes from one drawing into the other.
double dashFactor(const ZrDbDatabase& from, const ZrDbDatabase& to);

// While it lives, that and the growth of numbers are what they were: what comes would change what the dashes
// of a drawing tell, and some give it another unit for now.
class SettledDashFactor
{
public:
    SettledDashFactor(const ZrDbDatabase& from, const ZrDbDatabase& to);
    ~SettledDashFactor();
    SettledDashFactor(const SettledDashFactor&) = delete;
    SettledDashFactor& operator=(const SettledDashFactor&) = delete;

private:
    friend double dashFactor(const ZrDbDatabase& from, const ZrDbDatabase& to);
    friend double growthOfNumbers(const ZrDbDatabase& from, const ZrDbDatabase& to);
    static const SettledDashFactor* between(const ZrDbDatabase& from, const ZrDbDatabase& to); // null: none

    const SettledDashFactor* const m_outer;
    const ZrDbDatabase &m_from, &m_to;
    const double m_factor, m_growth;
};

// By how much the numbers of the other are larger for the same length. 1 where either tells no unit.
double growthOfNumbers(const ZrDbDatabase& from, const ZrDbDatabase& to);
// With such a factor dashes are so many times longer in the model than where they come from.
double lengtheningOfDashes(double factor, const ZrDbDatabase& from, const ZrDbDatabase& to);

// A dash with its gap, in the numbers of linetypes of that drawing, where the entity is its own or shown by a
// reference. 0: there are none, or a block decides.
double patternOf(const ZrDbEntity& entity, const ZrDbDatabase& drawing);
// Of most that is drawn there: LTSCALE suits them. 0: nothing has dashes there.
double usualPattern(const ZrDbDatabase& drawing);

} // namespace zr
