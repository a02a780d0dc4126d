// Paragraphs that somebody is writing. What stays as it is keeps its lines: a letter costs what the lines
// round it cost, and not what the text does.
#pragma once

#include <memory>

#include "database/text/paragraph_lines.h"
#include "database/text/placed_paragraphs.h"
#include "database/text_editing.h"

namespace zr
{

class WrittenParagraphs
{
public:
    const LetterLook& usualLook() const { return m_text.look; }
    void update(PlacedParagraphs paragraphs);
    PlacedLetters& letters() { return m_letters; }
    std::vector<ParagraphForm> forms() const;
    std::vector<double> leftIndents() const;
    const TextArea& area() const { return m_area; }
    struct Column {
        std::size_t from, to;            // its letters
        double left, right, top, bottom; // the last baseline
    };
    const std::vector<Column>& columns() const { return m_columns; }
    double widest() const { return m_flow.widest; } // of the lines; words may be longer than their column
    void draw(ZrGiWorldDraw& draw, double low, double high) const; // lines between these heights

private:
    struct PlacedLine {
        Line line;              // without its letters, once they are placed
        ParagraphLayout layout; // its baseline is 0 high
        double column = -1;     // that it was placed in
        ZrGeVector2d start;     // of the column, on its baseline

        std::size_t letters() const { return layout.places.size() - line.endsParagraph; }
    };
    struct Block {
        Paragraph paragraph; // lines point to it
        std::vector<PlacedLine> lines;
    };

    void takeChanged(std::vector<Paragraph> paragraphs);
    std::vector<PlacedLine> linesOf(const Paragraph& paragraph) const;
    bool keepLines(Block& block, Block& before) const;
    bool keepBehindMark(Block& block, Block& before) const;
    void findStarts();
    void place();
    void listColumns();
    void place(PlacedLine& line) const;
    bool dependsOnColumn(const Block& block) const;

    PlacedParagraphs m_text;
    std::vector<std::unique_ptr<Block>> m_blocks;
    PlacedLetters m_letters;
    LineFlow m_flow;
    TextArea m_area;
    std::vector<Column> m_columns;
};

} // namespace zr
