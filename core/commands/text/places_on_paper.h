// Dimensions on a sheet keep their lines and texts as far on paper from what they measure as somebody has put
// them. A view may show that in many sizes and from many sides meanwhile, so each time these places are found
// from the ones that were chosen, not from the last ones. Aligned ones do so in the model, too, where what
// they measure is mirrored without them.
#pragma once

#include <memory>
#include <optional>

#include "geometry/matrices.h"
#include "text/annotation_round.h"

class ZrDbDimension;

class PlacesOnPaper
{
public:
    // Before the dimension follows.
    PlacesOnPaper(ZrDbDimAssoc& ties, const AnnotationRound& round);
    bool areKept() const { return m_way.has_value(); } // else what it measures has changed
    void follow() const;                               // once the dimension has

private:
    ZrDbDimAssoc& m_ties;
    const AnnotationRound& m_round;
    std::optional<ZrGeMatrix3d> m_move; // of all that it measures, in the model
    std::optional<ZrGeMatrix3d> m_way;  // on paper, since the places were chosen
};
