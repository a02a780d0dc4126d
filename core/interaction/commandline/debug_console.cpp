#include "commandline/debug_console.h"

#include <cstdio>
#include <memory>

#include "commandline/command_line.h"
#include "documents/ZrApDocManager.h"
#include "documents/ZrApDocument.h"
#include "pal/Settings.h"
#include "runtime/utf8.h"

namespace
{
void print(const ZrString& text)
{
    std::fputs(zr::toUtf8(text).c_str(), stdout);
    std::fflush(stdout); // it is read while the program runs, or after it has crashed
}

class DebugConsole : public ZrApDocManagerReactor, public ZrApCommandLineEditorReactor
{
public:
    DebugConsole()
    {
        const ZrString rule = ZrString(54, L'#') + L"\n";
        print(rule + L"Zorvexa Debug Console (`unset ZRDEBUGCONSOLE` to hide)\n" + rule);
        zrDocManagerPtr()->addReactor(this);
    }

private:
    void documentCreateStarted(ZrApDocument* document) override
    {
        document->commandLineEditor()->addReactor(this);
    }
    void documentToBeDestroyed(ZrApDocument* document) override
    {
        document->commandLineEditor()->removeReactor(this);
    }
    void documentActivated(ZrApDocument* document) override
    {
        print(ZrString::format(L"\nDocumentActivated: %p ", static_cast<const void*>(document)));
        print(document ? ZrString(L"title: ") + document->docTitle() + L"\n" : ZrString(L"\n"));
    }

    // The whole line at each change.
    void changed(ZrApCommandLineEditor* editor,
                 const ZrApCommandLineEditor::CommandLineChange* change) override
    {
        const bool isNextLine = change->flags & ZrApCommandLineEditor::kHistoryChanged;
        print(editor->promptAndInput()->text() + (isNextLine ? L"\n" : L""));
    }
};

std::unique_ptr<DebugConsole> console;
} // namespace

void intializeDebugConsole()
{
    if (zrEnvVarExists(L"ZRDEBUGCONSOLE") && zrDocManagerPtr())
        console = std::make_unique<DebugConsole>();
}

void endDebugConsole()
{
    console.reset();
}

void dbgConsolePrintf(const wchar_t* format, FormatArguments values)
{
    if (console)
        print(ZrString::formatV(format, values));
}
