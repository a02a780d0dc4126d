#include "database/text/written_paragraphs.h"

#include <algorithm>

namespace zr
{

void WrittenParagraphs::update(PlacedParagraphs paragraphs)
{
    if (!(paragraphs.frame == m_text.frame))
        m_blocks.clear();
    m_text = std::move(paragraphs);
    takeChanged(readParagraphs(m_text.contents, m_text.look, m_text.drawing));
    place();
}

void WrittenParagraphs::takeChanged(std::vector<Paragraph> paragraphs)
{
    const std::size_t shorter = std::min(m_blocks.size(), paragraphs.size());
    std::size_t head = 0, tail = 0;
    while (head < shorter && m_blocks[head]->paragraph == paragraphs[head])
        ++head;
    while (tail < shorter - head &&
           m_blocks[m_blocks.size() - 1 - tail]->paragraph == paragraphs[paragraphs.size() - 1 - tail])
        ++tail;
    std::vector<std::unique_ptr<Block>> changed;
    for (std::size_t i = head; i < paragraphs.size() - tail; ++i) {
        changed.push_back(std::make_unique<Block>());
        changed.back()->paragraph = std::move(paragraphs[i]);
        changed.back()->lines = brokenLines(changed.back()->paragraph, m_text.frame);
    }
    const auto first = m_blocks.begin() + static_cast<std::ptrdiff_t>(head);
    const auto at = m_blocks.erase(first, m_blocks.end() - static_cast<std::ptrdiff_t>(tail));
    m_blocks.insert(at, std::make_move_iterator(changed.begin()), std::make_move_iterator(changed.end()));
}

void WrittenParagraphs::place()
{
    const ParagraphFrame& frame = m_text.frame;
    double widest = 0, baseline = -m_blocks.front()->lines.front().high; // from the top
    const Line* before = nullptr;
    for (const auto& block : m_blocks) {
        for (const Line& line : block->lines) {
            widest = std::max(widest, endOf(line, frame));
            baseline -= before ? stepTo(line, *before, frame) : 0;
            if (&line == block->lines.data())
                block->baseline = baseline;
            before = &line;
        }
        block->ends = baseline;
    }
    m_widest = widest;
    m_area = {widest, -baseline - before->low, frame};
    m_letters.origin = m_text.origin;
    m_letters.x = m_text.x;
    m_letters.y = m_text.y();
    m_letters.places.clear();
    std::size_t lines = 0;
    for (const auto& block : m_blocks) {
        if (block->column < 0 || (block->column != m_area.column && dependsOnColumn(*block)))
            place(*block, m_area);
        block->baseline += m_area.corner.y;
        block->ends += m_area.corner.y;
        for (LetterPlace letter : block->layout.places) {
            letter.start.y += block->baseline;
            letter.line += lines;
            m_letters.places.push_back(letter);
        }
        lines += block->lines.size();
    }
}

bool WrittenParagraphs::dependsOnColumn(const Block& block) const
{
    const bool isLeft = (m_text.frame.attachment - 1) % 3 == 0;
    return !isLeft || (block.paragraph.alignment != Paragraph::ByAttachment &&
                       block.paragraph.alignment != Paragraph::Left);
}

void WrittenParagraphs::place(Block& block, const TextArea& area) const
{
    if (block.column >= 0) // its letters are placed already
        block.lines = brokenLines(block.paragraph, m_text.frame);
    TextArea ownArea = area;
    ownArea.corner.y = 0;
    block.column = area.column;
    block.layout = {};
    double baseline = 0;
    for (std::size_t i = 0; i < block.lines.size(); ++i) {
        baseline -= i ? stepTo(block.lines[i], block.lines[i - 1], m_text.frame) : 0;
        placeLine(block.layout, block.lines[i], i, baseline, ownArea, m_text.frame,
                  ParagraphLayout::Wants::Places);
    }
    for (Line& line : block.lines)
        line.parts = {};
}

std::vector<ParagraphForm> WrittenParagraphs::forms() const
{
    std::vector<ParagraphForm> all;
    for (const auto& block : m_blocks)
        all.push_back(block->paragraph);
    return all;
}

void WrittenParagraphs::draw(ZrGiWorldDraw& draw, double low, double high) const
{
    for (const auto& block : m_blocks)
        if (block->ends <= high && block->baseline >= low &&
            m_text.draw(draw, block->layout, {0, block->baseline}, {low, high}))
            return;
}

} // namespace zr
