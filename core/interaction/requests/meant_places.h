// Places that were just given for something elsewhere in space. A click means what it is seen on, but numbers
// mean the same in all views: what lies straight above or below them.
#pragma once

#include "application/current_drawing.h"
#include "database/local_points.h"
#include "requests/DocumentInput.h"
#include "viewports/ZrViewport.h"

// Then they mean what lies just there, whatever hides it.
inline bool isHeightTyped()
{
    return documentInput()->tentativeIsTyped && documentInput()->typedHasHeight;
}

// From the place to what is meant, or away from it. In the world.
inline ZrGeVector3d wayToWhatIsMeant()
{
    return documentInput()->tentativeIsTyped ? inWorld(localUp)
                                             : GetCurVP()->settings().view.direction.normal();
}
