// One line of text under a caret: what a user edits at the command line. Knows nothing of keys and
// documents; tells each change to its heir.
#pragma once

#include "runtime/ZrString.h"

class ZrInputBuffer
{
public:
    // Stands for an open end in setSelection, whose ends travel as halves of a key message.
    static constexpr int kOpenEnd = 65535;

    ZrInputBuffer() = default;
    ZrInputBuffer(const ZrInputBuffer&) = delete;
    ZrInputBuffer& operator=(const ZrInputBuffer&) = delete;
    virtual ~ZrInputBuffer() = default;

    const ZrString& text() const { return m_text; }
    int length() const { return static_cast<int>(m_text.size()); }
    int position() const { return m_position; }
    int selectPosition() const { return m_selectPosition; }
    bool isEmpty() const { return m_text.empty(); }
    bool isPositionHome() const { return m_position == 0; }
    bool isPositionEnd() const { return m_position >= length(); }
    bool hasSelection() const { return m_selectPosition != m_position && !isEmpty(); }
    bool isSelecting() const { return m_selecting; }
    // Else than by letters at its end: who has read it up to there needn't begin anew.
    int timesRewritten() const { return m_timesRewritten; }
    static bool isInsertOn() { return m_insertOn; }

    ZrString beforePosition() const;
    ZrString afterPosition() const;
    ZrString beforeSelection() const;
    ZrString selection() const;
    ZrString afterSelection() const;

    // These tell nobody.
    void setBufferInternal(const wchar_t* text);
    bool setPositionInternal(int position);
    bool setSelectPositionInternal(int position);
    void setSelecting(bool selecting) { m_selecting = selecting; }
    static void setInsertOn(bool insert) { m_insertOn = insert; }

    // Null empties the text. Positions beyond the text mean its ends.
    void setText(const wchar_t* text);
    void setPosition(int position);
    void setSelectPosition(int position);
    void clearSelection() { setSelectPosition(m_position); }
    void setSelection(int start, int end);

    void insert(const wchar_t* text, bool insertMode);
    void del(int count);
    void backspace(int count);

    void moveHome() { setPosition(0); }
    void moveEnd() { setPosition(length()); }
    void move(int count);
    void moveWord(int count);

    // Both end with an empty line.
    void accept(bool withSpace);
    void cancel();

    // Cuts the selection out and tells nobody. True when there was one.
    bool deleteSelectionInternal(bool& caretMoved);

protected:
    virtual void notifyContentChanged() = 0;
    virtual void notifyPositionChanged() = 0;
    virtual void notifySelectionChanged() = 0;
    virtual void notifyAccept(bool withSpace) = 0;
    virtual void notifyCancel() = 0;

private:
    int clamped(int position) const;
    void selectWord();
    int wordAfter(int position) const;
    int wordBefore(int position) const;
    bool inWord(int position) const;

    void rewrite(const ZrString& text);

    ZrString m_text;
    int m_timesRewritten = 0;
    int m_position = 0;
    int m_selectPosition = 0; // where the selection began; the caret is its other end
    bool m_selecting = false; // moving the caret extends the selection

    static bool m_insertOn; // one switch for all lines, as Insert is one key
};
