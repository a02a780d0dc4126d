// Marks the edges that a click would take, while a command asks for one.
#pragma once

#include <functional>
#include <utility>
#include <vector>

#include "selection/ZrEntitySelector.h"
#include "selection/ZrSelectionPreview.h"
#include "solids/MarkedEdges.h"

using TakenEdges = std::pair<ZrDbObjectId, std::vector<int>>; // of the body

class EdgePreview : public ZrCommandSelectionPreview
{
public:
    using Taken = std::function<TakenEdges(const EntityPick& pick)>;

    enum Others { StayAsTheyAre, StandOut }; // objects of which no edge would be taken

    explicit EdgePreview(Taken taken, Others others = StayAsTheyAre);

private:
    void startPreview() override;
    void endPreview() override { m_marks.hide(); }
    bool processSelection(const zds_name& set) override;

    const Taken m_taken;
    const Others m_others;
    MarkedEdges m_marks;
    Patience m_patience;
    ZrSelectionPreviewEnabler m_shows; // the last one: it starts at once
};
