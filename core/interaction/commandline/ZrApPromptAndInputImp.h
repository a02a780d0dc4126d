// The current line: prompt, typed text, and what was written after that. Everything that a document prints
// passes through echo; a line feed moves the line into the history.
#pragma once

#include <optional>
#include <string_view>

#include "base/ZrReactorList.h"
#include "commandline/command_line.h"

class ZrApPromptAndInputImp
{
public:
    static constexpr int kMostCharacters = 4096; // of a line; more begin a new one

    ZrApPromptAndInputImp(ZrApPromptAndInput* self, ZrApCommandLineEditor* editor);
    ~ZrApPromptAndInputImp();

    static ZrApPromptAndInput* createApiInstance(ZrApCommandLineEditor* editor);
    static void destroyApiInstance(ZrApPromptAndInput*& line);
    static ZrApPromptAndInputImp* getImp(const ZrApPromptAndInput* line);

    ZrApPromptAndInput* apiSelf() const { return m_self; }
    ZrApCommandLineEditor* commandLineEditor() const { return m_editor; }
    ZrApInputBuffer* inputBuffer() const { return m_inputBuffer; }
    void addReactor(ZrApPromptAndInputReactor* reactor) { m_reactors.add(reactor); }
    void removeReactor(ZrApPromptAndInputReactor* reactor) { m_reactors.remove(reactor); }

    // Positions count from the start of the prompt.
    const ZrString& text() const;
    const ZrString& prompt() const { return m_prompt; }
    int prefixLength() const { return static_cast<int>(m_prompt.size()); }
    int postfixLength() const { return static_cast<int>(m_postfix.size()); }
    int length() const;
    int position() const;
    int selectPosition() const;
    void setPosition(int position); // only within the typed text
    ZrString beforePosition() const;
    ZrString afterPosition() const;

    void echo(wchar_t character);
    void endTypedLine(); // the prompt that follows begins with a line feed, which would leave an empty line
    void echo(const wchar_t* text, int count);
    bool echoAfterInput() const { return m_echoAfterInput; }
    void setEchoAfterInput(bool after) { m_echoAfterInput = after; }

    void clear();
    void clearEchoData();
    void convertInputToEcho(); // the typed text becomes part of what was written
    void clearCurrentInput();
    void flush();
    void addLineToHistory(const ZrString& line);

    void notifyContentChanged(bool fromInput);
    void notifyPositionChanged();
    void notifySelectionChanged();
    void notifyAccept(bool withSpace);
    void notifyCancel();
    bool notificationSuspended() const { return m_suspended > 0; }
    void setNotificationSuspended(bool suspended); // counts

    int promptKeywordsStringStart() const { return parsed().keywordsStart; }
    int promptKeywordsStringLength() const { return parsed().keywordsLength; }
    const ZrArray<ZrString>& getPromptKeywords() const { return parsed().keywords; }
    const ZrString& getPromptDefault() const { return parsed().defaultText; }
    ZrString getCommandPrompt() const; // of a prompt with several parts, what belongs to the present request
    int promptOptions(ZrArray<ZrString>* options) const;
    bool promptDefaultOptions(ZrString* option) const;

    // While a preview tries out a command, what that prints is none of the user's business.
    static bool isIgnorablePreviewEcho(const ZrApDocument* document);

private:
    struct Parsed {
        int keywordsStart = -1;
        int keywordsLength = -1;
        ZrArray<ZrString> keywords;
        ZrString defaultText;
    };

    const Parsed& parsed() const;
    const ZrString& visibleInput() const;
    const ZrApInputBufferImp* visibleBuffer() const;
    void put(wchar_t character);
    void addPlain(std::wstring_view text); // without characters that move
    void removeCharacter();
    void endLine();
    void promptChanged();

    ZrApPromptAndInput* const m_self;
    ZrApCommandLineEditor* const m_editor;
    ZrApInputBuffer* m_inputBuffer = nullptr; // owned
    ZrString m_prompt;
    ZrString m_postfix;
    bool m_typedLineEnded = true; // so does the very first one
    std::optional<ZrString>
        m_returnedLine; // as it stood at a carriage return that nothing has overwritten yet
    bool m_echoAfterInput = false;
    int m_suspended = 0;
    mutable std::optional<ZrString> m_text; // the whole line, built when asked for
    mutable std::optional<Parsed> m_parsed; // likewise
    ZrReactorList<ZrApPromptAndInputReactor, ZrApPromptAndInput> m_reactors;
};
