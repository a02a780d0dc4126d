#include "modules/prompts/console_field.h"

#include "application/ZrDocGlobals.h"
#include "database/classic_numbers.h"
#include "input/CZrCoreInput.h"
#include "requests/DocumentInput.h"
#include "requests/idevpkt.h"
#include "requests/prompts.h"
#include "requests/typed_text.h"
#include "throat/CCmdThroat.h"
#include "throat/machine.h"
#include "throat/script_stack.h"
#include "variables/typed_distance.h"

namespace
{

constexpr wchar_t backspace = 8, deleteLine = 24, rubout = 127;

class ConsoleField
{
public:
    explicit ConsoleField(CCmdThroat& throat) : m_throat(throat), m_script(*throat.scriptControl()) {}

    int read()
    {
        for (;;) {
            const wchar_t c = next();
            if (c == DeviceKey::Cancel)
                return cancel();
            if (c == backspace || c == rubout)
                eraseLast();
            else if (c == deleteLine)
                eraseAll();
            else if (c == L'\r' || c == L'\n' || (c == L' ' && !m_isQuoted))
                return end(c == L' ' ? InputEnd::Neutral : InputEnd::Enter);
            else if (c >= L' ')
                add(c);
        }
    }

private:
    wchar_t next()
    {
        int c = 0;
        while (m_script.isScriptActive()) {
            if (m_script.getCharacter(&c) == 0)
                return static_cast<wchar_t>(c);
            m_script.close();
        }
        constexpr unsigned short editsLine = 2; // keys of the command line's own editing
        CCmdThroat::tagKeyboardBufItem key;
        do
            m_throat.conin(key);
        while (!key.key || key.flags & editsLine || key.key == DeviceKey::Special);
        return static_cast<wchar_t>(key.key);
    }

    void add(wchar_t c)
    {
        constexpr std::size_t longest = 80;
        if (m_typed.size() >= longest)
            eraseAll();
        if (c == L'"' && (m_isQuoted || m_typed.empty()))
            m_isQuoted = !m_isQuoted;
        m_typed += c;
        conout(&c, 1);
    }

    void eraseLast()
    {
        if (m_typed.empty())
            return;
        if (m_typed.back() == L'"')
            m_isQuoted = m_typed.size() > 1;
        m_typed.erase(m_typed.size() - 1);
        conout(L"\b \b", 3);
    }

    void eraseAll()
    {
        while (!m_typed.empty())
            eraseLast();
    }

    int end(int terminator)
    {
        const wchar_t echoed = static_cast<wchar_t>(terminator);
        conout(&echoed, 1);
        documentInput()->end = terminator;
        if (m_typed.front() == L'"')
            m_typed.erase(0, 1);
        if (const auto closing = m_typed.find(L'"'); closing != ZrString::npos)
            m_typed.erase(closing, 1);
        setTypedText(m_typed);
        return static_cast<int>(m_typed.size());
    }

    int cancel()
    {
        conout(L"\n", 1);
        documentInput()->end = InputEnd::Cancelled;
        setTypedText(ZrString(1, static_cast<wchar_t>(DeviceKey::Cancel)));
        return 1;
    }

    CCmdThroat& m_throat;
    CZrScriptControlStack& m_script;
    ZrString m_typed;
    bool m_isQuoted = false;
};

} // namespace

int mgdat()
{
    CCmdThroat* const throat = GetActiveCmdThroat();
    if (!throat || !documentInput())
        return 0;
    if (GetDocGlobals()->programInput())
        return CZrCoreInput().getdat(0, nullptr);
    set_waitflag(0);
    if (throat->qusrbrk())
        throat->scriptControl()->close();
    return ConsoleField(*throat).read();
}

bool scandist(double* value)
{
    mgdat();
    return scanDistance(tbfr, value);
}

bool scan(double* value)
{
    mgdat();
    return scanrval(tbfr, value, false);
}

bool scan(int* value)
{
    mgdat();
    const bool isNegative = *tbfr == L'-';
    if (!scannat(tbfr + isNegative, value))
        return false;
    if (isNegative)
        *value = -*value;
    return true;
}
