// What stands behind the command line's manager and behind each document's editor.
#pragma once

#include "base/ZrReactorList.h"
#include "commandline/command_line.h"
#include "throat/PromptLine.h"

class ZrApCommandLineManagerImp
{
public:
    explicit ZrApCommandLineManagerImp(ZrApCommandLineManager* self) : m_self(self) {}

    static ZrApCommandLineManagerImp* impCurrent();
    static ZrApCommandLineManagerImp* getImp(ZrApCommandLineManager* manager);

    ZrApCommandLineEditor* activeCommandLineEditor() const;
    // Null or a document without an editor: the active editor.
    void notifyActiveEditorChanged(const ZrApDocument* document);
    void setDockedVisibleLines(int lines);
    bool isCommandLineWindow(const void* nativeWindow) const;

    ZrApCommandLineManager* const m_self;
    ZrReactorList<ZrApCommandLineManagerReactor, ZrApCommandLineManager, ZrApCommandLineEditor> m_reactors;
    ZrArray<IZrApCommandLineWindow*> m_windows;
    IZrApCommandLineTextWindow* m_textWindow = nullptr;
    std::unique_ptr<IZrApAutoCompleteUI> m_autoComplete;
    int m_dockedVisibleLines = 3;
};

class ZrApCommandLineEditorImp : public PromptLine
{
public:
    ZrApCommandLineEditorImp(ZrApCommandLineEditor* self, ZrApDocument* document);
    ~ZrApCommandLineEditorImp();

    // Null without a document as long as documents are open.
    static ZrApCommandLineEditor* createApiInstance(ZrApDocument* document);
    static void destroyApiInstance(ZrApCommandLineEditor*& editor);
    static ZrApCommandLineEditorImp* getImp(const ZrApCommandLineEditor* editor);

    ZrApCommandLineEditor* apiSelf() const { return m_self; }
    ZrApDocument* document() const { return m_document; }
    ZrApDocImpDocument* getImpDocument() const;
    ZrApCommandLineHistory* history() const { return m_history; }
    ZrApPromptAndInput* promptAndInput() const { return m_promptAndInput; }

    void addReactor(ZrApCommandLineEditorReactor* reactor) { m_reactors.add(reactor); }
    void removeReactor(ZrApCommandLineEditorReactor* reactor) { m_reactors.remove(reactor); }

    // Changes gather until the next flush, so that a burst of characters is one notice.
    void setInputContentChanged() { m_pending.flags |= ZrApCommandLineEditor::kContentChanged; }
    void setInputPositionChanged() { m_pending.flags |= ZrApCommandLineEditor::kPositionChanged; }
    void setHistoryChanged() { m_pending.flags |= ZrApCommandLineEditor::kHistoryChanged; }
    void setInputSelectionChanged();
    void flush() override;

    void echo(wchar_t character) override;
    void echo(const wchar_t* text, int n) override;
    void onKeyDownReceived(unsigned key, unsigned data, short flags) override;
    ZrString text() const override;

private:
    ZrApCommandLineEditor* const m_self;
    ZrApDocument* const m_document;
    ZrApPromptAndInput* m_promptAndInput = nullptr; // owned
    ZrApCommandLineHistory* m_history = nullptr;    // owned
    ZrApCommandLineEditor::CommandLineChange m_pending;
    ZrReactorList<ZrApCommandLineEditorReactor, ZrApCommandLineEditor,
                  const ZrApCommandLineEditor::CommandLineChange>
        m_reactors;
};

// On which a throat writes: its document's, or the active one. Null: there is none.
ZrApCommandLineEditor* commandLineOf(const CCmdThroat& throat);
ZrApInputBufferImp* typedTextOf(const CCmdThroat& throat);
