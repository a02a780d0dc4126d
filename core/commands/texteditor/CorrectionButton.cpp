/*
 * Draws a small button at a list mark or a fraction and keeps it there as long as the caret shows
 * that it is still meant. follow() runs after each change of text or view: it checks isMeant(),
 * computes the corner and adds or moves the transient. Once the check fails, the button is erased
 * and no later call brings it back. show() opens the menu below the corner that follow() has
 * stored.
 */
#include "texteditor/CorrectionButton.h"

#include <algorithm>
#include <array>
#include <utility>

#include "display/pixel_conversions.h"
#include "texteditor/editor_host.h"
#include "texteditor/IPE_Editor.h"
#include "texteditor/text_actions.h"
#include "transients/transient_calls.h"

CorrectionButton::CorrectionButton(IPE_Editor& editor, TextMenu menu, int place)
    : m_editor(editor), m_menu(menu), m_place(place)
{
}

Imvel::Image CorrectionButton::createImage()
{
    constexpr int side = 16;
    constexpr Imvel::ImagePixel edge = 0xFF806040, paper = 0xFFF5F5F5, ink = 0xFF303030;
    struct Box {
        int left, bottom, right, top;
    };
    // Right and top are exclusive: this leaves an edge of one pixel, and {3, 4, 5, 6} fills
    // columns 3 and 4 in rows 4 and 5.
    constexpr Box inside{1, 1, side - 1, side - 1};
    constexpr Box list[] = {{3, 4, 5, 6}, {7, 4, 13, 6}, {3, 10, 5, 12}, {7, 10, 13, 12}},
                  fraction[] = {{3, 7, 13, 9}, {6, 3, 10, 5}, {6, 11, 10, 13}};
    Imvel::Image image(side, side, edge);
    const auto fill = [&](const Box& box, Imvel::ImagePixel colour) {
        for (int y = box.bottom; y < box.top; ++y)
            std::fill(image.row(y) + box.left, image.row(y) + box.right, colour);
    };
    fill(inside, paper);
    if (m_menu == TextMenu::TypedList)
        std::ranges::for_each(list, [&](const Box& box) { fill(box, ink); });
    else
        std::ranges::for_each(fraction, [&](const Box& box) { fill(box, ink); });
    return image;
}

bool CorrectionButton::isMeant() const
{
    const int from = std::min(m_editor.caret(), m_editor.anchor()),
              to = std::max(m_editor.caret(), m_editor.anchor());
    // The mark may have been deleted at the end of the text, or the caret may have gone before it.
    if (m_place >= m_editor.length() || from < m_place)
        return false;
    // For a list the caret or selection has to stay in the paragraph of the mark, which must still
    // be numbered.
    if (m_menu == TextMenu::TypedList)
        return m_editor.numbering_type() != zr::ListKind::None &&
               m_editor.lettersBetween(m_place, to).find(L'\n') == ZrString::npos;
    // A fraction at 7 is meant while exactly 7 to 8 is selected, or while the caret stands at 9,
    // behind the one letter that followed it.
    const bool isSelected = from == m_place && to == m_place + 1,
               isJustTyped = from == to && to == m_place + 2;
    return m_editor.letterAt(m_place) == zr::TextUnit::Stack && (isSelected || isJustTyped);
}

void CorrectionButton::follow()
{
    if (m_isGone)
        return;
    if (!isMeant()) {
        m_isGone = true;
        EraseTransient(&m_button);
        return;
    }
    constexpr int besideList = 10, belowFraction = 2;
    const auto [left, top, right, bottom] = m_editor.pixelsOf({m_place, m_place + 1});
    const Imvel::Image& image = m_button.image();
    // With an image 16 wide, a mark whose left is 100 puts the button at 74; a fraction from 100
    // to 120 puts it at 102, centred below.
    m_corner = m_menu == TextMenu::TypedList
                   ? ZrPoint<int>{left - image.width() - besideList, bottom - image.height()}
                   : ZrPoint<int>{(left + right - image.width()) / 2, bottom + belowFraction};
    ZrGePoint3d point;
    if (!CCvPixel::pixelToWorld(m_corner, point, 0))
        return;
    m_button.setWCSPosition(point);
    // Added once; from then on the new position alone moves it.
    if (!std::exchange(m_isShown, true))
        AddTransient(&m_button, kTransientTopmost);
}

void CorrectionButton::show(const ZrPoint<int>&)
{
    m_editor.compose({});
    // The fraction is selected for its menu, unless the user has selected something already.
    const bool selects = m_menu == TextMenu::TypedFraction && !m_editor.hasSelection();
    if (selects)
        m_editor.select(m_place, m_place + 1);
    showTextMenu(m_editor, m_menu, {m_corner.x, m_corner.y + m_button.image().height()});
    // With the fraction at 7 the selection ends at 8, so the caret goes to 9, where isMeant()
    // still accepts it.
    if (selects) // the caret goes back behind the letter that has ended it
        m_editor.moveTo(std::max(m_editor.caret(), m_editor.anchor()) + 1, false);
    m_editor.hasChanged();
    textEditorHost().updateToolbar();
}
