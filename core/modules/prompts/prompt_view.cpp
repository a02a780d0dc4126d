#include "modules/prompts/prompt_view.h"

#include <algorithm>

#include "pal/Locale.h"
#include "pal/messages.h"
#include "runtime/ZrLocale.h"

namespace
{
int orUsual(int size, int usual)
{
    return size < 1 ? usual : size;
}
} // namespace

void* ZrApPromptAndInputView::windowHandle() const
{
    return m_host ? m_host->windowHandle() : nullptr;
}

int ZrApPromptAndInputView::maxWidth() const
{
    return orUsual(m_host ? m_host->maxWidth() : 0, 400);
}

int ZrApPromptAndInputView::maxHeight() const
{
    return orUsual(m_host ? m_host->maxHeight() : 0, 300);
}

int ZrApPromptAndInputView::rowSpace() const
{
    return orUsual(m_host ? m_host->rowSpace() : 0, 1);
}

int ZrApPromptAndInputView::averageCharWidth() const
{
    return orUsual(m_host ? m_host->averageCharWidth() : 0, 8);
}

int ZrApPromptAndInputView::averageCharHeight() const
{
    return orUsual(m_host ? m_host->averageCharHeight() : 0, 8);
}

void ZrApPromptAndInputView::displayUpdateContent()
{
    if (m_host)
        m_host->displayUpdateContent();
}

void ZrApPromptAndInputView::displayUpdatePosition()
{
    if (m_host)
        m_host->displayUpdatePosition();
}

void ZrApPromptAndInputView::displayUpdateSize()
{
    if (m_host)
        m_host->displayUpdateSize();
}

double ZrApPromptAndInputView::wrapWidthFactor() const
{
    constexpr int eastAsian[] = {1028, 1041, 1042, 2052};
    const int locale =
        ZrLocaleService::getWinLCIDFromLocaleClass(Quenlark::Zorvexa::PAL::Locale::getProductLocale());
    return std::ranges::count(eastAsian, locale) ? 0.6 : 1;
}

int ZrApPromptAndInputView::charactersPerRow() const
{
    constexpr int ofNarrowWindows = 80;
    const int fitting = static_cast<int>(wrapWidthFactor() * maxWidth()) / averageCharWidth();
    return fitting < 2 ? ofNarrowWindows : fitting - 1;
}

int ZrApPromptAndInputView::totalRowCount() const
{
    return length() / charactersPerRow() + 1;
}

int ZrApPromptAndInputView::maxVisibleRowCount() const
{
    return std::max(maxHeight() / averageCharHeight(), 1);
}

// One place stays free for the caret behind the text.
int ZrApPromptAndInputView::maxVisibleLength() const
{
    return std::max(maxVisibleRowCount() * charactersPerRow(), charactersPerRow()) - 1;
}

void ZrApPromptAndInputView::setFirstVisiblePosition(int position)
{
    m_first = m_line ? std::clamp(position, 0, std::max(length() - maxVisibleLength(), 0)) : 0;
}

void ZrApPromptAndInputView::setFirstVisiblePositionToDefault()
{
    setFirstVisiblePosition(caret() + 1 - maxVisibleLength());
}

int ZrApPromptAndInputView::visibleLength() const
{
    return m_line ? std::clamp(length() - m_first, 0, maxVisibleLength()) : charactersPerRow();
}

int ZrApPromptAndInputView::lastVisiblePosition() const
{
    return m_first + visibleLength();
}

int ZrApPromptAndInputView::positionToRowIndex(int position) const
{
    return std::max(position, 0) / charactersPerRow();
}

int ZrApPromptAndInputView::visibleRowCount() const
{
    return m_line ? positionToRowIndex(visibleLength()) + 1 : 1;
}

ZrString ZrApPromptAndInputView::rowFrom(long long start) const
{
    return m_line && start >= 0 && start < length()
               ? m_line->text().substr(static_cast<std::size_t>(start),
                                       static_cast<std::size_t>(charactersPerRow()))
               : ZrString();
}

ZrString ZrApPromptAndInputView::getRowText(int row) const
{
    return row < 0 ? ZrString() : rowFrom(static_cast<long long>(row) * charactersPerRow());
}

ZrString ZrApPromptAndInputView::getVisibleRowText(int row) const
{
    return row < 0 ? ZrString() : rowFrom(m_first + static_cast<long long>(row) * charactersPerRow());
}

ZrString ZrApPromptAndInputView::getVisibleText(bool withLineBreaks) const
{
    if (!m_line)
        return {};
    if (!withLineBreaks)
        return m_line->text().substr(static_cast<std::size_t>(m_first),
                                     static_cast<std::size_t>(visibleLength()));
    ZrString rows;
    for (int row = 0; m_first + row * charactersPerRow() <= lastVisiblePosition(); ++row) {
        const ZrString text = getVisibleRowText(row);
        if (text.empty())
            break;
        rows += row ? L"\n" + text : text;
    }
    return rows;
}

bool ZrApPromptAndInputView::isPositionVisible(int position) const
{
    return m_first <= position && position <= lastVisiblePosition();
}

int ZrApPromptAndInputView::positionToCaretRow(int position) const
{
    return isPositionVisible(position) ? positionToRowIndex(position - m_first) : -1;
}

int ZrApPromptAndInputView::positionToCaretColumn(int position) const
{
    return isPositionVisible(position) ? (position - m_first) % charactersPerRow() : -1;
}

void ZrApPromptAndInputView::getCaret(int& row, int& column) const
{
    row = m_line ? positionToCaretRow(caret()) : 0;
    column = m_line ? positionToCaretColumn(caret()) : 0;
}

int ZrApPromptAndInputView::caretToPosition(int row, int column) const
{
    if (!m_line)
        return 0;
    const int perRow = charactersPerRow(), rows = maxVisibleRowCount();
    row = std::clamp(row, 0, rows - 1);
    column = std::max(column, 0);
    if (column >= perRow) {
        const bool isLastRow = row + 1 >= rows;
        column = isLastRow ? perRow - 1 : 0;
        row += !isLastRow;
    }
    const int start = static_cast<int>(m_line->prompt().size());
    return std::clamp(perRow * row + column + m_first, start, start + m_line->inputBuffer()->length());
}

void ZrApPromptAndInputView::setCaretQueue(int row, int column)
{
    if (!m_line)
        return;
    ZrApInputBuffer& typed = *m_line->inputBuffer();
    const int place = caretToPosition(row, column) - static_cast<int>(m_line->prompt().size());
    if (place == 0)
        typed.onKeyDownQueue(windowHandle(), zr::Key::Home, 0, 0);
    else if (place == typed.length())
        typed.onKeyDownQueue(windowHandle(), zr::Key::End, 0, 0);
    else
        typed.onSetPositionQueue(windowHandle(), place);
}

void ZrApPromptAndInputView::setSelectedTextQueue(int start, int end)
{
    if (!m_line)
        return;
    constexpr int word = 65535;
    const int prompt = static_cast<int>(m_line->prompt().size());
    const auto typed = [prompt](int place) { return place == word ? word : place - prompt; };
    m_line->inputBuffer()->onSetSelectedTextQueue(windowHandle(), typed(start), typed(end));
}

void ZrApPromptAndInputView::scrollPositionIntoView(int position)
{
    if (!m_line || (m_first < position && position <= lastVisiblePosition()))
        return;
    setFirstVisiblePosition(position > m_first ? position - visibleLength() : std::max(position, 1) - 1);
}

void ZrApPromptAndInputView::changed(ZrApCommandLineEditor*,
                                     const ZrApCommandLineEditor::CommandLineChange* change)
{
    if (!change)
        return;
    using Editor = ZrApCommandLineEditor;
    const int before = m_first;
    if (!(change->flags & Editor::kHistoryChanged) && length() <= visibleLength())
        scrollCurrentPositionIntoView();
    else
        setFirstVisiblePositionToDefault();

    const bool hasScrolled = m_first != before;
    if (hasScrolled || change->flags & (Editor::kContentChanged | Editor::kSelectionChanged))
        displayUpdateContent();
    if (hasScrolled || change->flags & Editor::kPositionChanged)
        displayUpdatePosition();
}

void ZrApPromptAndInputView::setPromptAndInput(ZrApPromptAndInput* line)
{
    if (line == m_line)
        return;
    const ZrString before = m_line ? m_line->text() : ZrString();
    if (m_line)
        m_line->commandLineEditor()->removeReactor(this);
    m_line = line;
    if (m_line)
        m_line->commandLineEditor()->addReactor(this);
    setFirstVisiblePositionToDefault();
    if (m_line && m_line->text() != before) {
        const ZrApCommandLineEditor::CommandLineChange everything{ZrApCommandLineEditor::kEverythingChanged};
        changed(nullptr, &everything);
    }
}
