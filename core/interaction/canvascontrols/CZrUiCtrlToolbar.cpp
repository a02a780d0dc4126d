#include "canvascontrols/CZrUiCtrlToolbar.h"

#include <algorithm>

#include "application/host_hooks.h"
#include "canvascontrols/control_colours.h"
#include "canvascontrols/CZrUiControlContainer.h"
#include "canvascontrols/CZrUiControlFiler.h"
#include "hostui/menu_at_pointer.h"
#include "pal/messages.h"
#include "ui/QnHostMenu.h"
#include "variables/system_variables.h"

namespace
{
constexpr int iconSize = 16, cell = 24; // pixels
using Button = ZrUiCtrlToolbarButton;
using Reactor = CZrUiControlReactor;

void drawOver(Imvel::Image& ground, const Imvel::Image& icon, int x0, int y0, unsigned opacity)
{
    for (int y = 0; y < icon.height(); ++y)
        for (int x = 0; x < icon.width(); ++x) {
            const Imvel::ImagePixel from = icon.row(y)[x];
            Imvel::ImagePixel& to = ground.row(y0 + y)[x0 + x];
            const unsigned alpha = (from >> 24) * opacity / 0xFF;
            Imvel::ImagePixel mixed = std::max(to >> 24, alpha) << 24;
            for (const int shift : {0, 8, 16})
                mixed |= ((from >> shift & 0xFF) * alpha + (to >> shift & 0xFF) * (0xFF - alpha)) / 0xFF
                         << shift;
            to = mixed;
        }
}
} // namespace

void CZrUiCtrlToolbar::setImageList(std::vector<Imvel::Image> images)
{
    m_images = std::move(images);
    for (Imvel::Image& each : m_images)
        if (!each.isEmpty())
            each = zr::resampled(each, iconSize, iconSize);
    changed();
}

void CZrUiCtrlToolbar::insertButtons(const std::vector<Button>& buttons)
{
    for (const Button& each : buttons)
        m_buttons.insert_or_assign(each.id, each);
    changed();
}

bool CZrUiCtrlToolbar::removeButton(Id id)
{
    const bool wasThere = m_buttons.erase(id);
    changed();
    return wasThere;
}

void CZrUiCtrlToolbar::removeAllButtons()
{
    m_buttons.clear();
    changed();
}

const Button* CZrUiCtrlToolbar::button(Id id) const
{
    const auto found = m_buttons.find(id);
    return found == m_buttons.end() ? nullptr : &found->second;
}

bool CZrUiCtrlToolbar::setButtonState(Id id, Button::State state, bool isOn)
{
    const auto found = m_buttons.find(id);
    if (found == m_buttons.end())
        return false;
    unsigned& own = found->second.state;
    own = isOn ? own | state : own & ~static_cast<unsigned>(state);
    changed();
    return true;
}

void CZrUiCtrlToolbar::setFilterValue(unsigned long long categories)
{
    m_filter = categories;
    changed();
}

void CZrUiCtrlToolbar::setGroupingValue(unsigned long long categories)
{
    m_grouping = categories;
    changed();
}

std::vector<const Button*> CZrUiCtrlToolbar::shown() const
{
    std::vector<const Button*> found;
    unsigned long long groups = 0;
    for (const auto& [id, each] : m_buttons) {
        const bool isListed = !each.categoryMask || each.categoryMask & m_filter;
        if (!isListed || (isGrouped(each) && each.categoryMask & groups))
            continue;
        groups |= isGrouped(each) ? each.categoryMask : 0;
        found.push_back(&each);
    }
    return found;
}

std::vector<const Button*> CZrUiCtrlToolbar::membersOf(const Button& first) const
{
    std::vector<const Button*> found;
    for (const auto& [id, each] : m_buttons)
        if (isGrouped(first) && id != first.id && each.categoryMask == first.categoryMask)
            found.push_back(&each);
    return found;
}

ZrSize<int> CZrUiCtrlToolbar::size() const
{
    constexpr int empty = 8;
    const int count = static_cast<int>(shown().size()), length = count ? count * cell : empty;
    return getControlStyle() & IsVertical ? ZrSize<int>{cell, length} : ZrSize<int>{length, cell};
}

Imvel::Image CZrUiCtrlToolbar::paint(const Button& button) const
{
    constexpr int margin = (cell - iconSize) / 2;
    constexpr unsigned whole = 0xFF, half = 0x7F;
    const bool isHot = button.id == m_hot || button.state & Button::Highlighted;
    const Imvel::ImagePixel ground = button.state & Button::Pressed   ? ControlColour::Pressed
                                     : button.state & Button::Checked ? ControlColour::Checked
                                     : isHot                          ? ControlColour::Hot
                                     : hasPointer()
                                         ? ControlColour::Ground
                                         : ControlColour::idleGround(getSysVarInt(L"CBARTRANSPARENCY"));
    Imvel::Image image(cell, cell, ground);
    for (int i = 0; isHot && i < cell; ++i)
        image.row(0)[i] = image.row(cell - 1)[i] = image.row(i)[0] = image.row(i)[cell - 1] =
            ControlColour::Edge;
    const auto index = static_cast<std::size_t>(button.imageIndex);
    if (button.imageIndex >= 0 && index < m_images.size())
        drawOver(image, m_images[index], margin, margin, hasPointer() || button.state ? whole : half);
    return image;
}

// Markers count the buttons in the order of their ids.
std::vector<CZrUiCtrlBase::Part> CZrUiCtrlToolbar::parts() const
{
    std::vector<Part> all;
    const bool isVertical = getControlStyle() & IsVertical;
    const auto add = [&](const Button& button, int along, int across) {
        const auto place = std::distance(m_buttons.begin(), m_buttons.find(button.id));
        const ZrPoint<int> corner{(isVertical ? across : along) * cell, (isVertical ? along : across) * cell};
        all.push_back({firstOwn + place, corner, paint(button)});
    };
    int along = 0;
    for (const Button* const each : shown()) {
        add(*each, along, 0);
        int across = 1;
        if (each->id == m_open)
            for (const Button* const member : membersOf(*each))
                add(*member, along, across++);
        ++along;
    }
    return all;
}

Button* CZrUiCtrlToolbar::buttonOf(long long part)
{
    const long long place = part - firstOwn;
    return place >= 0 && place < getButtonCount() ? &std::next(m_buttons.begin(), place)->second : nullptr;
}

ZrString CZrUiCtrlToolbar::textOf(const Button& button)
{
    ZrString text = button.text;
    if (button.flags & Button::AsksForText)
        container().tell(&Reactor::onToolbarButtonNeedText, *this, button.id, text);
    return text;
}

void CZrUiCtrlToolbar::pointerIsOver(long long part)
{
    const Button* const under = buttonOf(part);
    const Id now = under ? under->id : Reactor::none, before = std::exchange(m_hot, now);
    if (now == before)
        return;
    const auto all = shown();
    if (!under)
        m_open = hasPointer() && part ? m_open : Reactor::none;
    else if (std::ranges::count(all, under))
        m_open = isGrouped(*under) ? now : Reactor::none;
    SetStatusBarMessage(under ? textOf(*under).c_str() : L"");
    changed();
    container().tell(&Reactor::onToolbarButtonHighlight, *this, now, before);
}

void CZrUiCtrlToolbar::clicked(long long part)
{
    Button* const button = buttonOf(part);
    if (!button)
        return;
    const Id id = button->id;
    if (!(button->flags & Button::IsCheckButton))
        return container().tell(&Reactor::onToolbarButtonClicked, *this, id);
    const bool isChecked = !(button->state & Button::Checked);
    setButtonState(id, Button::Checked, isChecked);
    container().tell(&Reactor::onToolbarButtonChecked, *this, id, isChecked);
}

void CZrUiCtrlToolbar::rightClicked(long long part)
{
    const Button* const button = buttonOf(part);
    if (!button)
        return;
    const Id id = button->id;
    QnHostMenu menu;
    menu.createContextMenu();
    container().tell(&Reactor::onToolbarRightClicked, *this, id, menu);
    if (const int chosen = showMenuAtPointer(menu))
        container().tell(&Reactor::onToolbarMenuCommand, *this, id, static_cast<unsigned>(chosen));
}

bool CZrUiCtrlToolbar::keyPressed(unsigned key)
{
    if (key != zr::Key::Delete)
        return false;
    const Id id = m_hot;
    bool mayGo = true;
    if (id == Reactor::none)
        return true;
    container().tell(&Reactor::onToolbarButtonToBeDeleted, *this, id, mayGo);
    container().tell(mayGo ? &Reactor::onToolbarButtonDeleted : &Reactor::onToolbarButtonDeletionVetoed,
                     *this, id);
    return true;
}

void CZrUiCtrlToolbar::streamOut(CZrUiControlFiler& filer) const
{
    CZrUiCtrlBase::streamOut(filer);
    filer.write(static_cast<std::uint64_t>(m_buttons.size()));
    for (const auto& [id, button] : m_buttons) {
        filer.write(CZrUiControlFiler::ButtonId, id);
        filer.write(CZrUiControlFiler::ButtonPicture, static_cast<std::uint64_t>(button.imageIndex));
        filer.write(button.text) || filer.write(ZrString());
        filer.write(CZrUiControlFiler::ButtonData, button.data);
        filer.write(static_cast<std::uint64_t>(button.categoryMask));
        filer.write(static_cast<std::uint64_t>(button.flags));
        filer.write(static_cast<std::uint64_t>(button.state));
    }
}

static bool readButton(CZrUiControlFiler& filer, ZrUiCtrlToolbarButton& button)
{
    std::uint64_t id = 0, picture = 0, data = 0, categories = 0, flags = 0, state = 0;
    if (!filer.read(CZrUiControlFiler::ButtonId, id) ||
        !filer.read(CZrUiControlFiler::ButtonPicture, picture) || !filer.read(button.text) ||
        !filer.read(CZrUiControlFiler::ButtonData, data) || !filer.read(categories) || !filer.read(flags) ||
        !filer.read(state))
        return false;
    button.id = id;
    button.imageIndex = static_cast<int>(picture);
    button.data = data;
    button.categoryMask = categories;
    button.flags = static_cast<unsigned>(flags);
    button.state = static_cast<unsigned>(state);
    return true;
}

bool CZrUiCtrlToolbar::streamIn(CZrUiControlFiler& filer)
{
    const unsigned styleBefore = getControlStyle();
    const Id dataBefore = getControlData();
    std::uint64_t count = 0;
    std::vector<Button> buttons;
    bool isWhole = CZrUiCtrlBase::streamIn(filer) && filer.read(count);
    while (isWhole && buttons.size() < count)
        isWhole = readButton(filer, buttons.emplace_back(Button{.id = 0}));
    if (!isWhole) {
        setControlStyle(styleBefore);
        setControlData(dataBefore);
        return false;
    }
    removeAllButtons();
    insertButtons(buttons);
    return true;
}
