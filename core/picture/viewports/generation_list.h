// The viewports that drawing goes to. Commands narrow or widen the list for a while; each push is taken back
// by one pop, which the scope below does on every way out.
#pragma once

#include <vector>

#include "base/forward.h"

std::vector<ZrViewport*> allViewports(); // of the drawing, drawn or not

void setgenlist(); // all viewports of the drawing; not during a drag
void setgenlist(const std::vector<ZrViewport*>& viewports);
std::vector<ZrViewport*> generationViewports();

void pushgenlist();
void popgenlist();
void tosinglegen(); // the current viewport alone
void fromsinglegen();
bool inSingleGenState();
void toallgen();
void fromallgen();

void initentdlist(); // begins with the current viewport
bool entdlist();     // adds the current one in front; false: it was there

class GenerationListScope
{
public:
    enum class Viewports { Unchanged, Current, All };

    explicit GenerationListScope(Viewports viewports = Viewports::Unchanged);
    explicit GenerationListScope(const std::vector<ZrViewport*>& viewports);
    ~GenerationListScope();
    GenerationListScope(const GenerationListScope&) = delete;
    GenerationListScope& operator=(const GenerationListScope&) = delete;

private:
    std::vector<ZrViewport*> m_before;
    ZrDocGlobals* m_globals;
};
