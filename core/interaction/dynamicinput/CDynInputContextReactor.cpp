/*
 * Counts the open requests of each kind and reduces them to one value type. A begin raises the
 * counter of its kind and an end lowers it, not below zero; when all are zero, requestHasEnded is
 * called.
 */
#include "dynamicinput/CDynInputContextReactor.h"

#include <bit>

using namespace ZrDynInput;

unsigned CDynInputContextReactor::getInputType() const
{
    unsigned modes = 0;
    for (std::size_t i = 0; i < m_open.size(); ++i)
        modes |= m_open[i] > 0 ? 1u << i : 0;
    return modes;
}

void CDynInputContextReactor::push(InputType type)
{
    // The bit's position is the index: Orientation is 8, so its counter is number 3.
    ++m_open[static_cast<std::size_t>(std::countr_zero(static_cast<unsigned>(type)))];
}

void CDynInputContextReactor::pop(InputType type)
{
    int& open = m_open[static_cast<std::size_t>(std::countr_zero(static_cast<unsigned>(type)))];
    open -= open > 0; // it may have begun before anybody listened
    if (m_open == OpenRequests())
        requestHasEnded();
}

// Points and options only qualify other requests; of a factor and a distance the factor counts.
DiValueType CDynInputContextReactor::mapInputTypeToValueType(unsigned modes)
{
    constexpr unsigned geometric = Point | Angle | Distance | Orientation | Factor | Selection;
    if ((modes | Drag) == (Keyword | Drag))
        return OnlyKeywords;
    if ((modes & geometric) == Point)
        return PointValue;
    modes &= ~(Drag | Keyword | Point);
    if (modes & Factor)
        modes &= ~Distance;
    if (modes & Colour)
        modes &= ~Integer;
    // Selection counts only if it stands alone: with Distance the result is DistanceValue. Two
    // other kinds that are left, such as Angle and Real, match no case and give NoValue.
    switch (modes == Selection ? modes : modes & ~Selection) {
    case Angle: return AngleValue;
    case Distance: return DistanceValue;
    case Orientation: return OrientationValue;
    case Factor: return FactorValue;
    case Integer: return IntegerValue;
    case Selection: return SelectionValue;
    case String: return TextValue;
    case Real: return RealValue;
    case Colour: return ColourValue;
    default: return NoValue;
    }
}
