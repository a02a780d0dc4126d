/*
 * Regenerates the view under a FaceLook of its own if faces hide lines at the start, and again at
 * the end, when that look is gone.
 */
#include "regeneration/LinesBehindFaces.h"

#include "application/current_drawing.h"
#include "application/Silence.h"
#include "regeneration/regenerate.h"
#include "regeneration/seen_surfaces.h"
#include "spaceviews/FaceLook.h"
#include "spaceviews/SpaceModel.h"

static void drawAnew()
{
    const Silence quiet;
    const OnlyViewChanges model;
    regenerate(What::View);
}

LinesBehindFaces::LinesBehindFaces() : m_wereHidden(GetCurVP() && showsNothingBehindFaces(*GetCurVP()))
{
    if (!m_wereHidden)
        return;
    const LookForOnce lines{FaceLook()};
    drawAnew();
}

LinesBehindFaces::~LinesBehindFaces()
{
    // Goes by the start, whatever the viewport shows by now.
    if (m_wereHidden)
        drawAnew();
}
