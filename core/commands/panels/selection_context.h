// What is picked while no command runs, and how it looks: layer, colour, linetype and lineweight. While
// nothing is picked the same members say how new objects will look.
#pragma once

#include <optional>
#include <vector>

#include "panels/ZrDiContext.h"

struct ZrDiSelectedItem {
    ZrString typeName; // "ZrDbXref": references of other drawings; else the objects' class
    int count = 0;
};

class IZrDiSelectionItemProvider
{
public:
    virtual int selectedItemCount() const = 0; // kinds of objects
    virtual ZrDiSelectedItem selectedItem(int index) const = 0;

protected:
    ~IZrDiSelectionItemProvider() = default;
};

class ZrDiSelectionContext final : public ZrDiContext, public IZrDiSelectionItemProvider
{
    ZR_RX_MEMBERS(ZrDiSelectionContext)

public:
    int selectedItemCount() const override;
    ZrDiSelectedItem selectedItem(int index) const override;
    void change(); // what is picked, or how new objects look, is another one

protected:
    bool subIsActive() const override;

private:
    const std::vector<ZrDiSelectedItem>& items() const;

    // Asked each time that the program waits, and there may be many objects.
    mutable std::optional<std::vector<ZrDiSelectedItem>> m_items;
};
