// How a window of the host shows the current line: in rows of so many characters, scrolled so that the caret
// is seen. Presses and drags in it become places in the typed text.
#pragma once

#include "commandline/command_line.h"
#include "hostui/ZrApWindow.h"

// Sizes in pixels.
class IZrApPromptAndInputViewHost : public IQnHostWindow
{
public:
    virtual int maxWidth() const = 0;
    virtual int maxHeight() const = 0;
    virtual int rowSpace() const = 0;
    virtual int averageCharWidth() const = 0;
    virtual int averageCharHeight() const = 0;
    virtual void displayUpdateContent() = 0;
    virtual void displayUpdatePosition() = 0;
    virtual void displayUpdateSize() = 0;
};

// Asks its host for sizes and puts usual ones in place of what it doesn't know. Positions count characters
// from the start of the prompt; rows and columns from the first one seen.
class ZrApPromptAndInputView : public IZrApPromptAndInputViewHost, private ZrApCommandLineEditorReactor
{
public:
    explicit ZrApPromptAndInputView(IZrApPromptAndInputViewHost* host) : m_host(host) {}
    ~ZrApPromptAndInputView() override { setPromptAndInput(nullptr); }
    ZrApPromptAndInputView(const ZrApPromptAndInputView&) = delete;
    ZrApPromptAndInputView& operator=(const ZrApPromptAndInputView&) = delete;

    IZrApPromptAndInputViewHost* host() const { return m_host; }
    void setHost(IZrApPromptAndInputViewHost* host) { m_host = host; }
    ZrApPromptAndInput* promptAndInput() const { return m_line; }
    ZrApCommandLineEditor* commandLineEditor() const
    {
        return m_line ? m_line->commandLineEditor() : nullptr;
    }
    void setPromptAndInput(ZrApPromptAndInput* line); // the active one, after each switch of documents

    void* windowHandle() const override;
    int maxWidth() const override;
    int maxHeight() const override;
    int rowSpace() const override;
    int averageCharWidth() const override;
    int averageCharHeight() const override;
    void displayUpdateContent() override;
    void displayUpdatePosition() override;
    void displayUpdateSize() override;

    double wrapWidthFactor() const; // below 1 where letters are wider than the average
    int charactersPerRow() const;
    int rowHeight() const { return averageCharHeight(); }
    int totalRowCount() const;
    int maxVisibleRowCount() const;
    int maxVisibleLength() const;

    int firstVisiblePosition() const { return m_first; }
    void setFirstVisiblePosition(int position);
    void setFirstVisiblePositionToDefault(); // the end of the line is seen
    int visibleLength() const;
    int lastVisiblePosition() const;
    int positionToRowIndex(int position) const;
    int visibleRowCount() const;
    int firstVisibleRowIndex() const { return positionToRowIndex(m_first); }
    int lastVisibleRowIndex() const { return positionToRowIndex(lastVisiblePosition()); }

    ZrString getRowText(int row) const; // counted from the start of the line
    ZrString getVisibleText(bool withLineBreaks) const;
    ZrString getVisibleRowText(int row) const;

    bool isPositionVisible(int position) const;
    bool isCurrentPositionVisible() const { return isPositionVisible(caret()); }
    int positionToCaretRow(int position) const; // -1: it isn't seen
    int positionToCaretColumn(int position) const;
    int caretToPosition(int row, int column) const; // within the typed text
    void getCaret(int& row, int& column) const;

    void setCaretQueue(int row, int column);       // a press
    void setSelectedTextQueue(int start, int end); // a drag; 65535 twice: the word under the caret
    void scrollPositionIntoView(int position);
    void scrollCurrentPositionIntoView() { scrollPositionIntoView(caret()); }

private:
    void changed(ZrApCommandLineEditor*, const ZrApCommandLineEditor::CommandLineChange* change) override;
    void goodbye(ZrApCommandLineEditor*) override { setPromptAndInput(nullptr); }

    int length() const { return m_line ? m_line->length() : 0; }
    int caret() const { return m_line ? m_line->position() : 0; }
    ZrString rowFrom(long long start) const;

    IZrApPromptAndInputViewHost* m_host;
    ZrApPromptAndInput* m_line = nullptr;
    int m_first = 0;
};
