// TREESTAT: how evenly the index by which objects are found is filled. TREEDEPTH and TREEMAX change it.
#include <algorithm>
#include <map>

#include "application/say.h"
#include "commandline/text_window.h"
#include "measuring/measure.h"
#include "measuring/message_names.h"
#include "regeneration/ZrOcttree.h"

namespace
{
using Histogram = std::map<int, int>;

// The two lowest and the two highest values.
void listEnds(unsigned message, const Histogram& histogram)
{
    if (histogram.empty())
        return;
    const int size = static_cast<int>(histogram.size());
    int place = 0;
    ZrString line;
    for (const auto& [value, count] : histogram) {
        // Of five values the places 0, 1, 3 and 4 are listed; with four or fewer all appear, and
        // none twice.
        if (place < 2 || place >= size - 2)
            line += ZrString::format(place == 0 ? L"%d: %d" : L"   %d: %d", value, count);
        ++place;
    }
    say(message, line);
}

void reportSpace(ZrOcttree& tree, bool isPaper)
{
    const ZrString title = rcCoreMsg(isPaper ? Message::SheetIndex : Message::ModelIndex);
    aprintf(L"%s\n%s\n", title, ZrString(std::wstring(title.length() + 1, L'-').c_str()));
    say(Message::IndexKind, rcCoreMsg(tree.isFlat(isPaper) ? Message::FlatIndex : Message::DeepIndex),
        tree.depth(isPaper));

    const std::vector<ZrOcttree::NodeFill> fills = tree.fills(isPaper);
    const int nodes = static_cast<int>(fills.size());
    int entities = 0;
    double levels = 0, entityLevels = 0;
    Histogram entitiesAtLevel, nodesWithCount;
    // One pass gathers both means and both histograms. Levels are summed once per node and once
    // per entity: two entities at level 1 and six at level 3 give (2 + 18) / 8 = 2.5 per entity.
    for (const ZrOcttree::NodeFill& fill : fills) {
        entities += fill.entities;
        levels += fill.level;
        entityLevels += static_cast<double>(fill.level) * fill.entities;
        ++nodesWithCount[fill.entities];
        // Empty nodes count among the nodes but make no entry for their level, so the last key of
        // this sorted map is the deepest level that holds something.
        if (fill.entities > 0)
            entitiesAtLevel[fill.level] += fill.entities;
    }
    say(Message::IndexTotals, nodes, entities);
    // Level 0 as the deepest isn't worth a line.
    if (!entitiesAtLevel.empty() && entitiesAtLevel.rbegin()->first > 0)
        say(Message::DeepestLevel, entitiesAtLevel.rbegin()->first);
    say(Message::EntitiesPerNode, static_cast<double>(entities) / nodes);
    say(Message::MeanNodeLevel, levels / nodes);
    // Without entities there is no mean level, and the division would be by zero.
    if (entities > 0)
        say(Message::MeanEntityLevel, entityLevels / entities);
    listEnds(Message::EntitiesAtLevels, entitiesAtLevel);
    listEnds(Message::NodesWithCounts, nodesWithCount);
    aprint(L"\n");
}
} // namespace

void treestat()
{
    ZrOcttree* const tree = octtree();
    // Without an index there is nothing to tell, and the text window stays closed.
    if (!tree)
        return;
    openTextWindow();
    aprint(L"\n");
    for (const bool isPaper : {false, true})
        reportSpace(*tree, isPaper);
}
