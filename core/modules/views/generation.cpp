/*
 * Changes the list of viewports that drawing goes to and brings the former one back from a stack.
 * tosinglegen and toallgen push onto the same stack, so their counterparts must follow in reverse
 * order, one for each. The single state is also noted in the globals of the document, where
 * inSingleGenState reads it.
 */
#include "modules/views/generation.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "viewports/generation_list.h"
#include "viewports/ZrViewport.h"

namespace
{
// A flag and no count: one fromsinglegen clears it, however many calls of tosinglegen came before.
struct SingleGeneration {
    bool isOn = false;
};
} // namespace

void tosinglegen()
{
    // Must come first, because initentdlist overwrites the list in use.
    pushGenerationList();
    initentdlist();
    if (ZrDocGlobals* const globals = GetDocGlobals())
        globals->part<SingleGeneration>().isOn = true;
}

void fromsinglegen()
{
    popGenerationList();
    if (ZrDocGlobals* const globals = GetDocGlobals())
        globals->part<SingleGeneration>().isOn = false;
}

bool inSingleGenState()
{
    ZrDocGlobals* const globals = GetDocGlobals();
    return globals && globals->part<SingleGeneration>().isOn;
}

void toallgen()
{
    pushGenerationList();
    setGenerationList(allViewports());
}

void fromallgen()
{
    popGenerationList();
}

void initentdlist()
{
    ZrViewport* const current = GetCurVP();
    // Without a current viewport the list becomes empty.
    setGenerationList(current ? std::vector{current} : std::vector<ZrViewport*>());
}

bool entdlist()
{
    std::vector<ZrViewport*> drawn = generationViewports();
    ZrViewport* const current = GetCurVP();
    if (!current || std::ranges::find(drawn, current) != drawn.end())
        return false;
    // With the list 2, 3 and 1 as the current viewport, the result is 1, 2, 3.
    drawn.insert(drawn.begin(), current);
    setGenerationList(drawn);
    return true;
}
