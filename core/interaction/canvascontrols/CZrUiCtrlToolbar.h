// A row or column of buttons with pictures. Of buttons that belong together the first is shown alone; the
// others come out beside it while the pointer is there.
#pragma once

#include <map>

#include "canvascontrols/CZrUiCtrlBase.h"

struct ZrUiCtrlToolbarButton {
    enum Flag : unsigned { IsCheckButton = 1, AsksForText = 2 };         // bits
    enum State : unsigned { Checked = 1, Highlighted = 2, Pressed = 4 }; // bits

    unsigned long long id;
    int imageIndex = -1;
    ZrString text = {}; // said while the pointer is there
    unsigned long long data = 0;
    unsigned long long categoryMask = 0; // 0: it is always shown
    unsigned flags = 0;
    unsigned state = 0;
};

class CZrUiCtrlToolbar : public CZrUiCtrlBase
{
public:
    using Id = unsigned long long;

    void setImageList(std::vector<Imvel::Image> images);
    void
    insertButtons(const std::vector<ZrUiCtrlToolbarButton>& buttons); // in place of those with the same ids
    bool removeButton(Id id);                                         // false: there is none
    void removeAllButtons();
    const ZrUiCtrlToolbarButton* button(Id id) const; // null: there is none
    int getButtonCount() const { return static_cast<int>(m_buttons.size()); }
    int getVisibleButtonCount() const { return static_cast<int>(shown().size()); }
    bool setButtonState(Id id, ZrUiCtrlToolbarButton::State state, bool isOn);

    void setFilterValue(unsigned long long categories);   // buttons of others are hidden
    void setGroupingValue(unsigned long long categories); // whose buttons belong together

    ZrSize<int> size() const override;

    void streamOut(CZrUiControlFiler& filer) const override; // with its buttons, without their pictures
    bool streamIn(CZrUiControlFiler& filer) override;

protected:
    std::vector<Part> parts() const override;
    void pointerIsOver(long long part) override;
    void clicked(long long part) override;
    void rightClicked(long long part) override;
    bool keyPressed(unsigned key) override;

private:
    using Button = ZrUiCtrlToolbarButton;

    bool isGrouped(const Button& button) const { return button.categoryMask & m_grouping; }
    std::vector<const Button*> shown() const;
    std::vector<const Button*> membersOf(const Button& first) const; // without it
    Button* buttonOf(long long part);
    Imvel::Image paint(const Button& button) const;
    ZrString textOf(const Button& button);

    std::map<Id, Button> m_buttons;
    std::vector<Imvel::Image> m_images;
    unsigned long long m_filter = ~0ULL, m_grouping = 0;
    Id m_hot = ~Id{}, m_open = ~Id{}; // under the pointer; whose group is out
};
