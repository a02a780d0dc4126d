// Places that were just given for something elsewhere in space. A click means what it is seen on, but numbers
// mean the same in all views: what lies straight above or below them.
#pragma once

#include <tuple>

#include "application/current_drawing.h"
#include "database/local_points.h"
#include "requests/DocumentInput.h"
#include "viewports/ZrViewport.h"

class ZrGePlane;

// Then they mean what lies just there, whatever hides it.
inline bool isHeightTyped()
{
    return documentInput()->tentativeIsTyped && documentInput()->typedHasHeight;
}

// Without a height they mean what lies straight before or behind the place. From aside something else may be
// seen there. In the world.
inline bool isHeightLeftOut()
{
    return documentInput()->tentativeIsTyped && !documentInput()->typedHasHeight;
}
bool liesStraightFrom(const ZrGePoint3d& typed, const ZrGePoint3d& other);

// From straight above nobody sees how high what he clicks lies: there only numbers and filters say it.
bool saysHeight();

// How far numbers may be off that somebody has read in the program and typed again.
double shownStep();

// While a program asks what lies at a place: it means the same wherever the pointer rests.
class PlaceOfProgram
{
public:
    PlaceOfProgram() : m_input(*documentInput()), m_before(m_input.tentativeIsTyped, m_input.typedHasHeight)
    {
        m_input.tentativeIsTyped = true;
        m_input.typedHasHeight = false; // the user may have picked it
    }
    ~PlaceOfProgram() { std::tie(m_input.tentativeIsTyped, m_input.typedHasHeight) = m_before; }
    PlaceOfProgram(const PlaceOfProgram&) = delete;
    PlaceOfProgram& operator=(const PlaceOfProgram&) = delete;

private:
    DocumentInput& m_input;
    const std::tuple<bool, bool> m_before;
};

// Along which what is meant lies before the place or behind it, as the viewer is there: towards him. In the
// world.
ZrGeVector3d wayToWhatIsMeant();

// Which of two places, such as the ends of a curve, a click on the curve means: whether the first is seen
// nearer to it, or lies nearer in space where both are seen as far away. In slanted views the click itself,
// in the plane that the user draws on, may be far from the curve. In the world.
bool isMeantNearer(const ZrGePoint3d& click, const ZrGePoint3d& first, const ZrGePoint3d& second);

// A click beside all objects lies in the plane that the user draws in. This is the place in another plane
// that he saw under the pointer. What was typed or snapped to stays where it is, and so does all if the other
// plane is seen from its edge. In the world.
ZrGePoint3d seenIn(const ZrGePlane& plane, const ZrGePoint3d& given);
ZrGePoint3d seenLevelWith(const ZrGePoint3d& other, const ZrGePoint3d& given); // in a plane like his own
bool isClickedFreely();
bool isSnappedTo(); // on an object, also with numbers
