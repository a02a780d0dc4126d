// What the grip that the user holds can do besides being moved. Ctrl and the menu choose.
#pragma once

#include <functional>
#include <optional>

#include "database/ZrDbMultiModesGripPE.h"
#include "dragging/drag_keys.h"
#include "grips/grips.h"
#include "throat/context_menu.h"

class GripModes : public IZrEdDraggerKeyHandler, public ZrContextMenuAddOnProvider
{
public:
    explicit GripModes(std::function<void()> changed) : m_changed(std::move(changed)) {}
    ~GripModes() override;
    GripModes(const GripModes&) = delete;
    GripModes& operator=(const GripModes&) = delete;

    // In a menu below the grip on which the pointer rests. What is chosen there the grip is taken with.
    static void offer(const grip& place);
    void take(const grip& held); // alone, and of one object
    void listen(bool on);        // while it is stretched
    const GripMode* chosen() const { return m_chosen ? &m_modes[m_chosen] : nullptr; } // null: it is moved
    void reset() { m_chosen = 0; }
    // None: its grips are moved as usual.
    std::optional<Zorv::ErrorStatus> change(ZrDbEntity& object, ZrDbObjectId original,
                                            const ZrGeVector3d& way) const;

private:
    bool KeyCountChanged(Key key, int count) override;
    void DragSetChanged() const override {}
    bool ProcessPromptStrForDynInput(Key key, ZrString& prompt) override;
    bool ShowOwnMenu() override;
    bool PrepareContextMenu(QnHostMenu& menu) override;
    bool ProcessContextMenuSelection(int& id) override;
    bool choose(std::size_t mode);

    const std::function<void()> m_changed;
    ZrDbObjectId m_object;
    ZrDbGripData m_grip;
    std::vector<GripMode> m_modes;
    std::size_t m_chosen = 0;
};
