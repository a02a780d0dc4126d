// A small button beside what has changed by itself while somebody typed. Its menu takes that back, or leaves
// it to the user from now on.
#pragma once

#include "window/ZrFloatContextMenuTransient.h"

class IPE_Editor;
enum class TextMenu;

class CorrectionButton final : public ZrFloatContextMenu
{
public:
    CorrectionButton(IPE_Editor& editor, TextMenu menu, int place); // of the mark or the fraction

    void follow(); // the text or the view has changed. It goes for ever when the caret has left

private:
    void show(const ZrPoint<int>& corner) override;
    void hide() override {} // whoever chooses from the menu closes it
    Imvel::Image createImage() override;
    bool isMeant() const;

    IPE_Editor& m_editor;
    const TextMenu m_menu;
    const int m_place;
    ZrPoint<int> m_corner; // the upper left one, in pixels whose rows go down
    bool m_isShown = false, m_isGone = false;
    ZrFloatContextMenuTransient m_button{this};
};
