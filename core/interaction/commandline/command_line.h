// The command line as the core keeps it and the host draws it: one editor a document, with the line that
// is being typed and the lines above it.
#pragma once

#include <memory>

#include "base/forward.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrString.h"

namespace Quenlark::Zorvexa::PAL::WindowingSystem
{
class WindowHandle;
}

class ZrApCommandLineEditorImp;
class ZrApCommandLineInputHistoryImp;
class ZrApCommandLineManagerImp;

// What the host gives for its windows.
class IZrApCommandLineWindow
{
public:
    virtual void* windowHandle() const = 0;
    virtual void refreshColors() = 0;

protected:
    ~IZrApCommandLineWindow() = default;
};

namespace TextWindowMode // as ShowWindow has them
{
enum Mode : int { Hide = 0, ShowForList = 4, Show = 5, HideForDrawing = 7 };
}

class IZrApCommandLineTextWindow
{
public:
    virtual void cursorChanged() = 0;
    virtual void show(int mode) = 0; // a TextWindowMode
    virtual void toggle() = 0;

protected:
    ~IZrApCommandLineTextWindow() = default;
};

// Suggestions beside the dynamic input. Owned by the manager once handed over.
class IZrApAutoCompleteUI
{
public:
    virtual ~IZrApAutoCompleteUI() = default;
};

class ZrApCommandLineManagerReactor
{
public:
    virtual void activeEditorChanged(ZrApCommandLineManager*, ZrApCommandLineEditor*) {}
    virtual void dockedVisibleLinesChanged(ZrApCommandLineManager*) {}
    virtual ~ZrApCommandLineManagerReactor() = default;
};

class ZrApPromptAndInputReactor
{
public:
    virtual void contentChanged(ZrApPromptAndInput*) {}
    virtual void positionChanged(ZrApPromptAndInput*) {}
    virtual void selectionChanged(ZrApPromptAndInput*) {}
    virtual void accepted(ZrApPromptAndInput*) {}
    virtual void cancelled(ZrApPromptAndInput*) {}
    virtual ~ZrApPromptAndInputReactor() = default;
};

class ZrApInputBufferReactor
{
public:
    virtual void contentChanged(ZrApInputBuffer*) {}
    virtual void positionChanged(ZrApInputBuffer*) {}
    virtual void selectionChanged(ZrApInputBuffer*) {}
    virtual void accepted(ZrApInputBuffer*) {}
    virtual void cancelled(ZrApInputBuffer*) {}
    virtual ~ZrApInputBufferReactor() = default;
};

class ZrApCommandLineHistoryReactor
{
public:
    virtual void lineAdded(ZrApCommandLineHistory*) {}
    virtual void cleared(ZrApCommandLineHistory*) {}
    virtual ~ZrApCommandLineHistoryReactor() = default;
};

// One in the process: the windows that show command lines, and who has the active one.
class ZrApCommandLineManager
{
public:
    static ZrApCommandLineManager* current();

    ZrApCommandLineEditor* activeCommandLineEditor() const;

    void addReactor(ZrApCommandLineManagerReactor* reactor);
    void removeReactor(ZrApCommandLineManagerReactor* reactor);

    // Lines that the docked command line shows; less than one is ignored.
    void setDockedVisibleLines(int lines);
    int dockedVisibleLines() const;

    void addCommandLineWindow(IZrApCommandLineWindow* window);
    void removeCommandLineWindow(IZrApCommandLineWindow* window);
    const ZrArray<IZrApCommandLineWindow*>& commandLineWindows() const;
    bool isCommandLineWindow(const Quenlark::Zorvexa::PAL::WindowingSystem::WindowHandle& window) const;

    void setTextWindow(IZrApCommandLineTextWindow* window);
    IZrApCommandLineTextWindow* textWindow() const;
    void setAutoCompleteDynamicInputUI(IZrApAutoCompleteUI* ui);
    IZrApAutoCompleteUI* autoCompleteDynamicInputUI() const;

private:
    friend class ZrApCommandLineManagerImp;
    ZrApCommandLineManager();
    ~ZrApCommandLineManager();

    std::unique_ptr<ZrApCommandLineManagerImp> m_imp;
};

class ZrApCommandLineEditor
{
public:
    enum ChangeFlags : int {
        kNoChange = 0,
        kContentChanged = 1,
        kPositionChanged = 2,
        kHistoryChanged = 4,
        kSelectionChanged = 8,
        kEverythingChanged = 15
    };

    struct CommandLineChange {
        ChangeFlags flags = kNoChange;
        int linesAdded = 0;
    };

    ZrApCommandLineHistory* history() const;
    ZrApPromptAndInput* promptAndInput() const;
    ZrApDocument* document() const; // null for the line that stands while no document is open

    void addReactor(ZrApCommandLineEditorReactor* reactor);
    void removeReactor(ZrApCommandLineEditorReactor* reactor);

private:
    friend class ZrApCommandLineEditorImp;
    explicit ZrApCommandLineEditor(ZrApDocument* document);
    ~ZrApCommandLineEditor();

    std::unique_ptr<ZrApCommandLineEditorImp> m_imp;
};

inline ZrApCommandLineEditor::ChangeFlags& operator|=(ZrApCommandLineEditor::ChangeFlags& flags, int bits)
{
    return flags = static_cast<ZrApCommandLineEditor::ChangeFlags>(static_cast<int>(flags) | bits);
}

inline ZrApCommandLineEditor::ChangeFlags& operator&=(ZrApCommandLineEditor::ChangeFlags& flags, int bits)
{
    return flags = static_cast<ZrApCommandLineEditor::ChangeFlags>(static_cast<int>(flags) & bits);
}

class ZrApCommandLineEditorReactor
{
public:
    // Many changes may have gathered since the last call.
    virtual void changed(ZrApCommandLineEditor*, const ZrApCommandLineEditor::CommandLineChange*) {}
    virtual void goodbye(ZrApCommandLineEditor*) {}
    virtual ~ZrApCommandLineEditorReactor() = default;
};

// The current line: what the program has written, what the user types, what was written after that.
class ZrApPromptAndInput
{
public:
    void addReactor(ZrApPromptAndInputReactor* reactor);
    void removeReactor(ZrApPromptAndInputReactor* reactor);

    void echo(wchar_t character);
    void echo(const wchar_t* text, int count = 0); // a count below 1: the whole text
    bool echoAfterInput() const;
    void setEchoAfterInput(bool after);

    ZrString text() const;
    int length() const;
    int position() const;
    int selectPosition() const;
    ZrString prompt() const;

    // The list of choices in the prompt and the one in angle brackets. Start and length are -1 without a
    // list.
    int promptKeywordsStringStart() const;
    int promptKeywordsStringLength() const;
    const ZrArray<ZrString>& getPromptKeywords() const;
    ZrString getPromptDefault() const;
    int promptOptions(ZrArray<ZrString>* options) const; // their number, or -1
    bool promptDefaultOptions(ZrString* option) const;

    ZrApInputBuffer* inputBuffer() const;
    ZrApCommandLineEditor* commandLineEditor() const;
    void clearCurrentInput();

private:
    friend class ZrApPromptAndInputImp;
    explicit ZrApPromptAndInput(ZrApCommandLineEditor* editor);
    ~ZrApPromptAndInput();

    std::unique_ptr<ZrApPromptAndInputImp> m_imp;
};

// What the host feeds with keys. Keys pass through the document's command queue before they edit the
// text, so that they keep their order with scripts, menus and the mouse: see ZrApInputBufferImp.
class ZrApInputBuffer
{
public:
    void addReactor(ZrApInputBufferReactor* reactor);
    void removeReactor(ZrApInputBufferReactor* reactor);

    // All answer whether the message was taken.
    bool routeMessageQueue(void* window, unsigned message, unsigned long long wParam, long long lParam,
                           long long& result);
    bool onCharQueue(void* window, unsigned character, unsigned repeat, unsigned flags);
    bool onKeyDownQueue(void* window, unsigned key, unsigned repeat, unsigned flags);
    bool onSysKeyDownQueue(void* window, unsigned key, unsigned repeat, unsigned flags);

    void replaceInputQueue(const wchar_t* text);
    void onSetPositionQueue(void* window, int position);
    void onSetSelectedTextQueue(void* window, int start, int end);
    void setEatNextCharQueue(int count);
    bool eatNextCharQueue() const;

    bool doAutoComplete(const ZrString& typed, ZrString& result);
    ZrString initialAbbrev() const;
    void setInitialAbbrev(const wchar_t* text);
    ZrApPromptAndInput* promptAndInput() const;
    bool executeKeyword(const wchar_t* text);
    bool parseKeywordForExecute(const ZrString& text, ZrString& keyword) const;

    ZrString text() const;
    int position() const;
    int selectPosition() const;
    bool isEmpty() const;
    int length() const;
    bool isPositionEnd() const;
    bool isPositionHome() const;
    bool isInsertOn() const;
    bool isSelecting() const;
    void setSelecting(bool selecting);
    bool hasSelection() const;
    ZrString beforeSelection() const;
    ZrString selection() const;
    ZrString afterSelection() const;

private:
    friend class ZrApInputBufferImp;
    explicit ZrApInputBuffer(ZrApPromptAndInput* owner);
    ~ZrApInputBuffer();

    std::unique_ptr<ZrApInputBufferImp> m_imp;
};

// The lines above the current one, and the log file that gets them too.
class ZrApCommandLineHistory
{
public:
    ZrApCommandLineEditor* commandLineEditor() const;
    ZrApDocument* document() const;
    void addReactor(ZrApCommandLineHistoryReactor* reactor);
    void removeReactor(ZrApCommandLineHistoryReactor* reactor);

    bool logFileOn() const;
    void setLogFileOn(bool on);
    ZrString logFileName();
    void setLogFileName(const wchar_t* name); // "*" or nothing: a name made from the document's

    int maxLineCount() const; // of all documents; 25 to 2048
    void setMaxLineCount(int count);
    int lineLengthWrap() const; // 0: lines are kept as long as they are
    void setLineLengthWrap(int width);

    ZrString lastNonEmptyLine() const;
    int lineCount() const;
    ZrString line(int index) const; // 0 is the oldest
    int linesAdded() const;         // since the editor last told its listeners
    ZrArray<ZrString> getContents() const;

    ZrApCommandLineInputHistory* inputHistory();

private:
    friend class ZrApCommandLineHistoryImp;
    explicit ZrApCommandLineHistory(ZrApCommandLineEditor* editor);
    ~ZrApCommandLineHistory();

    std::unique_ptr<ZrApCommandLineHistoryImp> m_imp;
};

// Earlier inputs, for the arrow keys.
class ZrApCommandLineInputHistory
{
public:
    void move(int steps); // above 0: towards older ones
    void reset();
    ZrString current() const;
    void enter(const ZrString& text);
    ZrApCommandLineHistory* history() const;

    int itemCount() const;
    ZrString itemLabel(int index) const;
    void executeItem(int index);

private:
    friend class ZrApCommandLineInputHistoryImp;
    explicit ZrApCommandLineInputHistory(ZrApCommandLineHistory* history);
    ~ZrApCommandLineInputHistory();

    std::unique_ptr<ZrApCommandLineInputHistoryImp> m_imp;
};
