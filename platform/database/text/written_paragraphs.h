// Paragraphs that somebody is writing. Those that stay as they are keep their lines: a letter costs what its
// paragraph costs, and not what the text does.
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
    void update(PlacedParagraphs paragraphs);
    PlacedLetters& letters() { return m_letters; }
    std::vector<ParagraphForm> forms() const;
    const TextArea& area() const { return m_area; }
    double widest() const { return m_widest; } // of the lines; words may be longer than their column
    void draw(ZrGiWorldDraw& draw, double low, double high) const; // paragraphs between these heights

private:
    struct Block {
        Paragraph paragraph;
        std::vector<Line> lines; // without their letters
        ParagraphLayout layout;  // its first baseline is 0 high
        double column = -1;      // that it was placed in
        double baseline = 0;
        double ends = 0; // the last baseline
    };

    void takeChanged(std::vector<Paragraph> paragraphs);
    void place();
    void place(Block& block, const TextArea& area) const;
    bool dependsOnColumn(const Block& block) const;

    PlacedParagraphs m_text;
    std::vector<std::unique_ptr<Block>> m_blocks; // lines point to their paragraph
    PlacedLetters m_letters;
    TextArea m_area;
    double m_widest = 0;
};

} // namespace zr
