#include "commandline/CLineDatabase.h"

void CLineDatabase::AddLine(const ZrString& text)
{
    m_lines.push_back(text);
    m_nonEmpty += !text.empty();
    MakeRoom();
}

int CLineDatabase::SetMaxLines(int count)
{
    if (count < kLeastMaximum)
        return -1;
    m_maximum = count;
    while (lineCount() > m_maximum)
        removeOldest();
    return 0;
}

void CLineDatabase::MakeRoom()
{
    if (lineCount() > m_maximum)
        removeOldest();
}

void CLineDatabase::removeOldest()
{
    m_nonEmpty -= !m_lines.front().empty();
    m_lines.pop_front();
}

ZrString CLineDatabase::GetLine(int index) const
{
    return index >= 0 && index < lineCount() ? m_lines[index] : ZrString();
}

ZrString CLineDatabase::GetNotEmptyLine(int& index) const
{
    const ZrString line = GetLine(index);
    index += !line.empty();
    return line;
}

ZrString CLineDatabase::lastNonEmptyLine() const
{
    const auto found =
        std::find_if(m_lines.rbegin(), m_lines.rend(), [](const ZrString& line) { return !line.empty(); });
    return found != m_lines.rend() ? *found : ZrString();
}

int CLineDatabase::GetCharCount(int first, int last) const
{
    if (first < 0) {
        first = 0;
        last = lineCount() - 1;
    }
    int count = 0;
    for (int i = first; i <= std::min(last, lineCount() - 1); ++i)
        count += static_cast<int>(m_lines[i].size());
    return count;
}

ZrArray<ZrString> CLineDatabase::getContents(int first, int last, int startColumn, int endColumn,
                                             bool skipEmpty) const
{
    if (first < 0) {
        first = 0;
        last = lineCount() - 1;
    }
    ZrArray<ZrString> contents;
    const int end = std::min(last, lineCount() - 1);
    for (int i = first; i <= end; ++i) {
        const ZrString& line = m_lines[i];
        if (skipEmpty && line.empty())
            continue;
        const int length = static_cast<int>(line.size());
        const int from = contents.isEmpty() ? std::clamp(startColumn, 0, length) : 0;
        const int to = i == last && endColumn >= 0 ? std::clamp(endColumn, from, length) : length;
        contents.append(line.substr(from, to - from));
    }
    return contents;
}
