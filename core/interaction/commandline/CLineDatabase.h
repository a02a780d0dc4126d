// Lines of text, oldest first, up to a number.
#pragma once

#include <deque>

#include "runtime/ZrArray.h"
#include "runtime/ZrString.h"

class CLineDatabase
{
public:
    static constexpr int kLeastMaximum = 20;

    virtual ~CLineDatabase() = default;

    // As long as no maximum is set, no line stays.
    virtual void AddLine(const ZrString& text);
    int SetMaxLines(int count);

    int lineCount() const { return static_cast<int>(m_lines.size()); }
    int nonEmptyLineCount() const { return m_nonEmpty; }
    ZrString GetLine(int index) const;
    ZrString GetNotEmptyLine(int& index) const; // steps on when the line holds something
    ZrString lastNonEmptyLine() const;
    int GetCharCount(int first, int last) const; // a negative first: all lines

    // What lies between two places, as a user marks text: from a column of the first line to one of the last.
    // Negative: from the start, or all.
    ZrArray<ZrString> getContents(int first, int last, int startColumn, int endColumn, bool skipEmpty) const;

private:
    void MakeRoom();
    void removeOldest();

    std::deque<ZrString> m_lines;
    int m_maximum = 0;
    int m_nonEmpty = 0;
};
