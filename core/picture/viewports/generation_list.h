// The viewports that drawing goes to. Commands narrow or widen the list for a while; each push is taken back
// by one pop, which the scope below does on every way out.
#pragma once

#include <span>
#include <vector>

#include "base/forward.h"

std::vector<ZrViewport*> allViewports(); // of the drawing, drawn or not

// Of the context that draws now. Each has a list of its own, or goes on with that of the one around it.
std::span<ZrViewport* const> generationList();
std::vector<ZrViewport*> generationViewports(); // to keep
void setGenerationList();                       // all viewports of the drawing; not during a drag
void setGenerationList(const std::vector<ZrViewport*>& viewports);

void pushGenerationList();
void popGenerationList();

class GenerationList;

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
    std::span<ZrViewport* const> m_before;
    ZrDocGlobals* m_globals;
};

// A single stroke goes to one of the viewports that are being drawn. It costs next to nothing:
//     for (ZrViewport* const each : generationList()) {
//         const OneViewport alone(each);
class OneViewport
{
public:
    explicit OneViewport(ZrViewport* viewport);
    ~OneViewport();
    OneViewport(const OneViewport&) = delete;
    OneViewport& operator=(const OneViewport&) = delete;

private:
    ZrViewport* const m_viewport;
    GenerationList& m_list;
    const std::span<ZrViewport* const> m_before;
};
