// Several entities that a drag shows as one. They belong to no drawing.
#pragma once

#include "database/ZrDbEntity.h"

class ShownTogether : public ZrDbEntity
{
public:
    explicit ShownTogether(std::vector<std::unique_ptr<ZrDbEntity>> entities)
        : m_entities(std::move(entities))
    {
    }

protected:
    bool subWorldDraw(ZrGiWorldDraw* draw) override;

private:
    std::vector<std::unique_ptr<ZrDbEntity>> m_entities;
};

// Null: there are none.
std::unique_ptr<ZrDbEntity> shownTogether(std::vector<std::unique_ptr<ZrDbEntity>> entities);
