// The frame round a text that is edited in its place. Paragraphs have a ruler on it: indents, tabs and the
// width of the column are dragged. Points are in the frame of the letters.
#pragma once

#include <array>
#include <vector>

#include "database/text_editing.h"
#include "geometry/points.h"

class IPE_Editor;
class ZrGiWorldDraw;

class TextFrame
{
public:
    explicit TextFrame(IPE_Editor& editor) : m_editor(editor) {}

    void draw(ZrGiWorldDraw& draw) const;
    bool contains(ZrGePoint2d at) const; // with its ruler
    std::array<ZrGePoint2d, 4> corners() const;

    bool press(ZrGePoint2d at);       // false: nothing that can be dragged lies there
    bool drag(ZrGePoint2d at);        // false: nothing is dragged
    bool doubleClick(ZrGePoint2d at); // the border fits the lines; the ruler asks for lengths
    void release() { m_piece = Piece::None; }
    bool cancel(); // of a drag: all is as it was before

private:
    enum class Piece { None, FirstLine, Left, Right, Tab, Width, Height };
    struct Box {
        ZrGePoint2d low, high;
    };
    struct Mark {
        Piece piece;
        double x;
    };

    Box box() const;
    bool isOnBorder(ZrGePoint2d at) const; // the one that is dragged
    bool hasRuler() const;
    Box ruler() const;
    double endOfWidth() const;             // the one that is dragged
    int columnAbove(ZrGePoint2d at) const; // whose height is dragged there; below 0: none
    double& heightOf(TextEditor::Sheet& sheet, int column) const;
    void drawColumns(ZrGiWorldDraw& draw) const;
    std::vector<Mark> marks() const;
    void drawRuler(ZrGiWorldDraw& draw) const;
    void drawTicks(ZrGiWorldDraw& draw) const;
    void drawMark(ZrGiWorldDraw& draw, const Mark& mark) const;
    void drawGrip(ZrGiWorldDraw& draw) const;
    void drawValue(ZrGiWorldDraw& draw) const;
    void line(ZrGiWorldDraw& draw, ZrGePoint2d from, ZrGePoint2d to) const;
    void polygon(ZrGiWorldDraw& draw, const std::vector<ZrGePoint2d>& corners) const;
    bool apply(ZrGePoint2d at);
    bool applyWidth(double x);
    bool applyHeight(double y);
    bool applyToParagraphs(ZrGePoint2d at);

    IPE_Editor& m_editor;
    Piece m_piece = Piece::None;
    double m_offset = 0;                  // from the pointer to what it drags
    int m_column = 0;                     // whose height is dragged
    double m_value = 0;                   // of what is dragged, from where the column begins
    std::vector<zr::TabStop> m_otherTabs; // than the dragged one
    zr::TabStop::Letters m_tabLetters{};  // of that
    bool m_hasChanged = false;            // a step to take back before the next movement
};
