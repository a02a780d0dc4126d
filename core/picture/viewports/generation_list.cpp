#include "viewports/generation_list.h"

#include <algorithm>
#include <utility>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "viewports/ZrViewport.h"

std::vector<ZrViewport*> allViewports()
{
    std::vector<ZrViewport*> all;
    for (ZrViewport* each = windlist; each; each = each->next())
        all.push_back(each);
    return all;
}

namespace
{
// What the pushes of one document have set aside.
struct GenerationStack {
    std::vector<std::vector<ZrViewport*>> lists;
    bool isSingle = false;
};

GenerationStack* stack()
{
    ZrDocGlobals* const globals = GetDocGlobals();
    return globals ? &globals->part<GenerationStack>() : nullptr;
}

std::vector<ZrViewport*> currentViewport()
{
    ZrViewport* const current = GetCurVP();
    return current ? std::vector{current} : std::vector<ZrViewport*>();
}

void narrow(const std::vector<ZrViewport*>& viewports, bool isSingle)
{
    pushgenlist();
    setgenlist(viewports);
    if (GenerationStack* const saved = stack(); saved && isSingle)
        saved->isSingle = true;
}
} // namespace

void setgenlist()
{
    if (!dragging)
        setgenlist(allViewports());
}

void setgenlist(const std::vector<ZrViewport*>& viewports)
{
    ZrViewport* following = nullptr;
    for (auto each = viewports.rbegin(); each != viewports.rend(); ++each) {
        (*each)->setNextgen(following);
        following = *each;
    }
    genlist = following;
    wipelist = nullptr;
}

std::vector<ZrViewport*> generationViewports()
{
    std::vector<ZrViewport*> drawn;
    for (ZrViewport* each = genlist; each; each = each->nextgen())
        drawn.push_back(each);
    return drawn;
}

void pushgenlist()
{
    if (GenerationStack* const saved = stack())
        saved->lists.push_back(generationViewports());
}

void popgenlist()
{
    GenerationStack* const saved = stack();
    if (!saved || saved->lists.empty())
        return;
    const std::vector<ZrViewport*> before = std::move(saved->lists.back());
    saved->lists.pop_back();
    setgenlist(before);
}

void tosinglegen()
{
    narrow(currentViewport(), true);
}

void fromsinglegen()
{
    popgenlist();
    if (GenerationStack* const saved = stack())
        saved->isSingle = false;
}

bool inSingleGenState()
{
    const GenerationStack* const saved = stack();
    return saved && saved->isSingle;
}

void toallgen()
{
    narrow(allViewports(), false);
}

void fromallgen()
{
    popgenlist();
}

void initentdlist()
{
    setgenlist(currentViewport());
}

bool entdlist()
{
    std::vector<ZrViewport*> drawn = generationViewports();
    ZrViewport* const current = GetCurVP();
    if (!current || std::ranges::find(drawn, current) != drawn.end())
        return false;
    drawn.insert(drawn.begin(), current);
    setgenlist(drawn);
    return true;
}

GenerationListScope::GenerationListScope(Viewports viewports)
    : m_before(generationViewports()), m_globals(GetDocGlobals())
{
    if (viewports != Viewports::Unchanged)
        setgenlist(viewports == Viewports::Current ? currentViewport() : allViewports());
}

GenerationListScope::GenerationListScope(const std::vector<ZrViewport*>& viewports) : GenerationListScope()
{
    setgenlist(viewports);
}

GenerationListScope::~GenerationListScope()
{
    if (m_globals == GetDocGlobals())
        setgenlist(m_before);
}
