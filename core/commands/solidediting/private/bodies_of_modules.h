// Bodies of classes that modules bring along, in the commands that combine and cut solids.
#pragma once

#include "database/body_extensions.h"
#include "database/open_objects.h"
#include "modeler/shape_kernel.h"

const ZrDbCombinePE* combinerOf(zr::Combination how, ZrDbObjectId body); // null: it takes no part

// One of them, and what others make of it. The drawing stays as it is until that is put into it.
class CombinedBody
{
public:
    explicit CombinedBody(ZrDbObjectId body) : m_id(body), m_original(body) {}

    bool with(zr::Combination how, const ZrDbEntity& other); // false: see `status`
    bool withAll(zr::Combination how, const std::vector<ZrDbObjectId>& others, std::size_t from = 0);
    const ZrDbEntity* body() const; // null: nothing is left
    Zorv::ErrorStatus status() const { return m_status; }

    NewBodies take(); // the original is closed, and may go

private:
    const ZrDbObjectId m_id;
    ZrDbObjectPointer<ZrDbEntity> m_original;
    bool m_isCombined = false;
    NewBodies m_made;
    Zorv::ErrorStatus m_status = Zorv::eOk;
};

// They look like the first of those that go. False: there is no place for them, and these stay.
bool replaceBodies(const std::vector<ZrDbObjectId>& before, NewBodies made);
