#include "commandline/ZrInputBuffer.h"

#include <cwctype>
#include <string_view>
#include <utility>

bool ZrInputBuffer::m_insertOn = true;

ZrString ZrInputBuffer::beforePosition() const
{
    return m_text.substr(0, m_position);
}

ZrString ZrInputBuffer::afterPosition() const
{
    return m_text.substr(m_position);
}

ZrString ZrInputBuffer::beforeSelection() const
{
    return m_text.substr(0, std::min(m_position, m_selectPosition));
}

ZrString ZrInputBuffer::selection() const
{
    const auto [first, last] = std::minmax(m_position, m_selectPosition);
    return m_text.substr(first, last - first);
}

ZrString ZrInputBuffer::afterSelection() const
{
    return m_text.substr(std::max(m_position, m_selectPosition));
}

int ZrInputBuffer::clamped(int position) const
{
    return std::clamp(position, 0, length());
}

void ZrInputBuffer::rewrite(const ZrString& text)
{
    m_text = text;
    ++m_timesRewritten;
}

void ZrInputBuffer::setBufferInternal(const wchar_t* text)
{
    rewrite(text);
}

bool ZrInputBuffer::setPositionInternal(int position)
{
    const int before = std::exchange(m_position, clamped(position));
    return before != m_position;
}

bool ZrInputBuffer::setSelectPositionInternal(int position)
{
    const int before = std::exchange(m_selectPosition, clamped(position));
    return before != m_selectPosition;
}

void ZrInputBuffer::setText(const wchar_t* text)
{
    const bool isEmptied = !text || !*text;
    if (isEmptied ? m_text.empty() : m_text == text)
        return;
    setBufferInternal(text);
    const bool caretMoved = setPositionInternal(m_position);
    const bool anchorMoved = setSelectPositionInternal(m_selectPosition);

    notifyContentChanged();
    if (caretMoved)
        notifyPositionChanged();
    if (anchorMoved)
        notifySelectionChanged();
}

void ZrInputBuffer::setPosition(int position)
{
    const bool selectedBefore = hasSelection();
    const bool moved = setPositionInternal(position);
    if (!m_selecting)
        m_selectPosition = m_position;

    if (moved)
        notifyPositionChanged();
    if (selectedBefore != hasSelection() || (moved && hasSelection()))
        notifySelectionChanged();
}

void ZrInputBuffer::setSelectPosition(int position)
{
    const bool selectedBefore = hasSelection();
    if (setSelectPositionInternal(position) && (selectedBefore || hasSelection()))
        notifySelectionChanged();
}

void ZrInputBuffer::setSelection(int start, int end)
{
    const bool selectedBefore = hasSelection();
    const int caret = m_position;
    const int anchor = m_selectPosition;

    if (start == kOpenEnd && end == kOpenEnd) {
        selectWord();
    } else {
        m_selectPosition = clamped(start);
        m_position = clamped(end);
    }

    const bool caretMoved = caret != m_position;
    if (caretMoved)
        notifyPositionChanged();
    if (selectedBefore != hasSelection() || (hasSelection() && (caretMoved || anchor != m_selectPosition)))
        notifySelectionChanged();
}

void ZrInputBuffer::selectWord()
{
    m_selectPosition = m_position;
    while (m_selectPosition > 0 && inWord(m_selectPosition - 1))
        --m_selectPosition;
    while (inWord(m_position))
        ++m_position;
}

bool ZrInputBuffer::deleteSelectionInternal(bool& caretMoved)
{
    caretMoved = false;
    if (!hasSelection())
        return false;
    const int start = std::min(m_position, m_selectPosition);
    rewrite(beforeSelection() + afterSelection());
    caretMoved = setPositionInternal(start);
    m_selectPosition = start;
    return true;
}

void ZrInputBuffer::insert(const wchar_t* text, bool insertMode)
{
    const std::wstring_view added(text ? text : L"");
    if (added.empty())
        return;
    const int count = static_cast<int>(added.size());
    m_selecting = false;
    bool caretMoved = false;
    const bool hadSelection = deleteSelectionInternal(caretMoved);

    const int replaced = insertMode ? 0 : std::min(count, length() - m_position);
    const bool sameText = replaced == count && m_text.substr(m_position, count) == text;
    if (m_position == length()) // as keys do
        m_text.append(added.data(), added.size());
    else if (!sameText)
        rewrite(beforePosition() + text + m_text.substr(m_position + replaced));
    m_position += count;
    m_selectPosition = m_position;

    if (!sameText || hadSelection)
        notifyContentChanged();
    notifyPositionChanged();
    if (hadSelection)
        notifySelectionChanged();
}

void ZrInputBuffer::del(int count)
{
    if (count < 1 || isEmpty() || (isPositionEnd() && !hasSelection()))
        return;
    m_selecting = false;
    bool caretMoved = false;
    const bool hadSelection = deleteSelectionInternal(caretMoved);
    count -= hadSelection; // the selection counts as one of them
    rewrite(beforePosition() + m_text.substr(std::min(m_position + std::min(count, length()), length())));

    notifyContentChanged();
    if (caretMoved)
        notifyPositionChanged();
    if (hadSelection)
        notifySelectionChanged();
}

void ZrInputBuffer::backspace(int count)
{
    if (count < 1 || isEmpty() || (m_position == 0 && m_selectPosition == 0))
        return;
    m_selecting = false;
    bool caretMoved = false;
    const bool hadSelection = deleteSelectionInternal(caretMoved);
    count = std::min(count - hadSelection, m_position);
    if (count > 0) {
        rewrite(m_text.substr(0, m_position - count) + afterPosition());
        m_position -= count;
        m_selectPosition = m_position;
        caretMoved = true;
    }

    notifyContentChanged();
    if (caretMoved)
        notifyPositionChanged();
    if (hadSelection)
        notifySelectionChanged();
}

void ZrInputBuffer::move(int count)
{
    if (count != 0)
        setPosition(m_position + std::clamp(count, -m_position, length() - m_position));
}

void ZrInputBuffer::moveWord(int count)
{
    int target = m_position;
    for (; count > 0; --count)
        target = wordAfter(target);
    for (; count < 0; ++count)
        target = wordBefore(target);
    move(target - m_position);
}

bool ZrInputBuffer::inWord(int position) const
{
    return position >= 0 && position < length() && std::iswalnum(m_text[position]);
}

int ZrInputBuffer::wordAfter(int position) const
{
    while (inWord(position))
        ++position;
    while (position < length() && !inWord(position))
        ++position;
    return position;
}

int ZrInputBuffer::wordBefore(int position) const
{
    while (position > 0 && !inWord(position - 1))
        --position;
    while (inWord(position - 1))
        --position;
    return position;
}

void ZrInputBuffer::accept(bool withSpace)
{
    notifyAccept(withSpace);
    setText(nullptr);
}

void ZrInputBuffer::cancel()
{
    notifyCancel();
    setText(nullptr);
}
