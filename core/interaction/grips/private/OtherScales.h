// Annotations that are picked show how they look at their other scales, too: faintly.
#pragma once

#include <memory>
#include <vector>

#include "transients/ZrTransient.h"

class SSet;
class ZrDbEntity;

class OtherScales : public ZrTransient
{
public:
    void show(const SSet& picked); // unless the user doesn't want it
    void hide();

private:
    bool subWorldDraw(ZrGiWorldDraw* draw) override;

    std::vector<std::unique_ptr<ZrDbEntity>> m_copies;
    bool m_isShown = false;
};
