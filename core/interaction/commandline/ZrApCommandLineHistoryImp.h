// The lines above the current one of one document, and its earlier inputs.
#pragma once

#include "base/ZrReactorList.h"
#include "commandline/CHistoryList.h"
#include "commandline/command_line.h"
#include "commandline/CZrCommandLineDatabase.h"

class ZrApCommandLineHistoryImp
{
public:
    ZrApCommandLineHistoryImp(ZrApCommandLineHistory* self, ZrApCommandLineEditor* editor);
    ~ZrApCommandLineHistoryImp();

    static ZrApCommandLineHistory* createApiInstance(ZrApCommandLineEditor* editor);
    static void destroyApiInstance(ZrApCommandLineHistory*& history);
    static ZrApCommandLineHistoryImp* getImp(const ZrApCommandLineHistory* history);

    ZrApCommandLineHistory* apiSelf() const { return m_self; }
    ZrApCommandLineEditor* commandLineEditor() const { return m_editor; }
    ZrApDocument* document() const;
    void addReactor(ZrApCommandLineHistoryReactor* reactor) { m_reactors.add(reactor); }
    void removeReactor(ZrApCommandLineHistoryReactor* reactor) { m_reactors.remove(reactor); }

    void addLine(const ZrString& text);
    int linesAdded() const { return m_linesAdded; }
    void flushLinesAdded() { m_linesAdded = 0; }
    CZrCommandLineDatabase& lineDb() { return m_lines; }
    const CZrCommandLineDatabase& lineDb() const { return m_lines; }

    static int maxLineCount();       // of the profile
    void setMaxLineCount(int count); // 25 to 2048; the others follow with their next line
    void setLineLengthWrap(int width);

    void setLogFileOn(bool on);
    const ZrString& logFileName();
    void setLogFileName(const wchar_t* name);

    ZrApCommandLineInputHistory* inputHistory();

private:
    ZrApCommandLineHistory* const m_self;
    ZrApCommandLineEditor* const m_editor;
    ZrReactorList<ZrApCommandLineHistoryReactor, ZrApCommandLineHistory> m_reactors;
    CZrCommandLineDatabase m_lines;
    ZrApCommandLineInputHistory* m_inputHistory = nullptr; // owned
    ZrString m_logFileName;
    int m_linesAdded = 0; // since the editor's last flush
};

class ZrApCommandLineInputHistoryImp
{
public:
    ZrApCommandLineInputHistoryImp(ZrApCommandLineInputHistory* self, ZrApCommandLineHistory* history)
        : m_self(self), m_history(history)
    {
    }

    static ZrApCommandLineInputHistory* createApiInstance(ZrApCommandLineHistory* history);
    static void destroyApiInstance(ZrApCommandLineInputHistory*& history);

    ZrApCommandLineInputHistory* apiSelf() const { return m_self; }
    ZrApCommandLineHistory* history() const { return m_history; }

    void move(int steps);
    void reset();
    ZrString current() const;
    void enter(const ZrString& text) { m_inputs.enter(text); }

    // INPUTHISTORYMODE odd: values are recalled by the kind of prompt that is open.
    static bool legacyMode();

private:
    ZrApCommandLineInputHistory* const m_self;
    ZrApCommandLineHistory* const m_history;
    CHistoryList m_inputs;
};

void CopyHistCommandHook(); // COPYHIST: all lines to the clipboard
void CopyHistCommandHook(ZrApCommandLineEditor* editor, int firstLine, int lastLine, int startColumn,
                         int endColumn, bool skipEmpty);
