// How a drag shows what stays and what moves.
#pragma once

class ZrEdDragStyle
{
public:
    enum StyleType : int {
        Normal = 0,
        Hidden = 1,
        Light = 2, // a quarter see-through
        Faint = 3, // three quarters
        Deleted = 4,
        Highlighted = 5,
        LikeJig = 7
    };

    ZrEdDragStyle() = default;
    ZrEdDragStyle(StyleType original, StyleType dragged) : m_original(original), m_dragged(dragged) {}

    StyleType styleTypeForOriginal() const { return m_original; }
    StyleType styleTypeForDragged() const { return m_dragged; }
    void setStyleTypeForOriginal(StyleType type) { m_original = type; }
    void setStyleTypeForDragged(StyleType type) { m_dragged = type; }

    bool operator==(const ZrEdDragStyle&) const = default;

private:
    StyleType m_original = Normal;
    StyleType m_dragged = Normal;
};

// For the commands that move existing objects; −1: each as it likes.
void zredSetDragOriginalStyleType(int type);
int zredGetDragOriginalStyleType();
bool zredHasDragOriginalStyleType();
