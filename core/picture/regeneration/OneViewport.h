// What is drawn while this lives goes to one of the viewports that are being drawn. It costs next to nothing,
// so single strokes can afford it:
//     for (ZrViewport* each = genlist; each; each = each->nextgen()) {
//         const OneViewport alone(each);
#pragma once

#include "base/old_globals.h"
#include "viewports/ZrViewport.h"

class OneViewport
{
public:
    explicit OneViewport(ZrViewport* viewport)
        : m_list(genlist), m_viewport(viewport), m_next(viewport->nextgen())
    {
        genlist = viewport;
        viewport->setNextgen(nullptr);
    }
    ~OneViewport()
    {
        m_viewport->setNextgen(m_next);
        genlist = m_list;
    }
    OneViewport(const OneViewport&) = delete;
    OneViewport& operator=(const OneViewport&) = delete;

private:
    ZrViewport *m_list, *m_viewport, *m_next;
};
