/*
 * Replaces the calls in a text by their values in one pass from left to right. Evaluation copies
 * plain text up to a call, splits that call into its name and arguments, runs the function and
 * goes on behind it; the steps share one position in the text and one result. Arguments are handed
 * over as they were written, and DieselArguments comes back to diesel for those that a function
 * asks for, so nested calls are a recursion.
 */
#include "coordinates/diesel.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "coordinates/private/diesel_functions.h"
#include "database/classic_print.h"
#include "variables/system_variables.h"

namespace
{

constexpr const wchar_t* tooLong = L" $(++)";

// Reads the text from left to right.
class Evaluation
{
public:
    // Both are kept by reference, and the result grows while the text is still being read, so they
    // must be two different strings.
    Evaluation(const ZrString& text, ZrString& result) : m_text(text), m_result(result) {}

    int run()
    {
        constexpr int openQuote = -1;
        for (;;) {
            switch (copyUpToCall()) {
            case Stop::AtEnd: return 0;
            case Stop::InQuotes: return openQuote;
            case Stop::AtCall: break;
            }
            std::vector<ZrString> items;
            // The call is read even without a current drawing, so the position returned lies
            // behind it. "$(+,1" has no end and gives "$?" and 5.
            if (!readCall(items) || !curDwg) {
                m_result += L"$?";
                return static_cast<int>(m_position);
            }
            const ZrString value = call(items);
            // Measured before it is added: a value that doesn't fit is left out whole, not cut.
            if (m_result.size() + value.size() > mostDieselText) {
                m_result += tooLong;
                return static_cast<int>(m_position);
            }
            m_result += value;
        }
    }

    bool reachesCall() { return copyUpToCall() == Stop::AtCall; }

private:
    enum class Stop { AtEnd, InQuotes, AtCall };

    // Past the end this gives a null character, so looking one character ahead needs no check of
    // its own.
    wchar_t at(std::size_t position) const { return position < m_text.size() ? m_text[position] : L'\0'; }

    // Quotes are not copied, but for two in a row inside of others.
    bool isQuote(bool& inQuotes)
    {
        if (at(m_position) != L'"')
            return false;
        // Steps over the first of the two and says that it is no quote, so the caller copies the
        // second: "a""b" between quotes becomes a"b.
        if (inQuotes && at(m_position + 1) == L'"') {
            ++m_position;
            return false;
        }
        inQuotes = !inQuotes;
        ++m_position;
        return true;
    }

    Stop copyUpToCall()
    {
        bool inQuotes = false;
        while (m_position < m_text.size()) {
            if (isQuote(inQuotes))
                continue;
            if (!inQuotes && at(m_position) == L'$' && at(m_position + 1) == L'(') {
                // Leaves the position on the first character of the name, where readCall begins.
                m_position += 2;
                return Stop::AtCall;
            }
            m_result += at(m_position++);
            if (m_result.size() > mostDieselText) {
                m_result += tooLong;
                m_position = m_text.size();
                return Stop::AtEnd;
            }
        }
        return inQuotes ? Stop::InQuotes : Stop::AtEnd;
    }

    // Commas and parentheses of inner calls stay in their item: $(+,$(*,2,3),4) gives "+",
    // "$(*,2,3)" and "4". Quotes are taken off here, but the items are evaluated later, so a
    // quoted comma doesn't split while a quoted call still runs then.
    bool readCall(std::vector<ZrString>& items)
    {
        constexpr std::size_t mostItems = 10;
        std::size_t length = 0;
        int depth = 0;
        bool inQuotes = false;
        items.emplace_back();
        while (m_position < m_text.size() && length <= mostDieselText) {
            if (isQuote(inQuotes))
                continue;
            const wchar_t c = at(m_position++);
            ++length;
            if (!inQuotes && depth == 0 && c == L')')
                return true;
            if (!inQuotes && depth == 0 && c == L',') {
                // The name counts as an item, which leaves nine arguments.
                if (items.size() == mostItems)
                    break;
                items.emplace_back();
                continue;
            }
            if (!inQuotes)
                depth += c == L'(' ? 1 : c == L')' ? -1 : 0;
            items.back() += c;
        }
        // A call without a proper end takes the rest of the text with it.
        m_position = m_text.size();
        return false;
    }

    static ZrString call(const std::vector<ZrString>& items)
    {
        ZrString name, value;
        // The name may itself be made by a call, so it is evaluated before the lookup; capitals
        // are needed because the table is compared exactly.
        diesel(items.front(), name);
        name.makeUpper();
        const bool traces = getSysVarInt(L"MACROTRACE") & 1;
        if (traces) {
            ZrString line = L"Eval: $(" + name;
            for (std::size_t i = 1; i < items.size(); ++i)
                line += L", " + items[i];
            aprintf(L"%s)\n", line);
        }
        const DieselFunction function = findDieselFunction(name);
        const bool works = function && function(DieselArguments(items), value);
        if (!works)
            value = ZrString::format(function ? L" $(%s,?\?) " : L" $(%s)?\? ", name);
        if (traces)
            aprintf(works ? L"===>  %s\n" : L"Err:  %s\n", value);
        return value;
    }

    const ZrString& m_text;
    ZrString& m_result;
    std::size_t m_position = 0;
};

} // namespace

int diesel(const ZrString& text, ZrString& result)
{
    // Made apart from the result, so a caller may pass the same string for both.
    ZrString made;
    const int status = Evaluation(text, made).run();
    result = made;
    return status;
}

// Nothing is evaluated. A $( between quotes doesn't count, and one whose call never ends does.
bool zredIsDiesel(const wchar_t* text)
{
    const ZrString whole = text;
    ZrString copied;
    return Evaluation(whole, copied).reachesCall();
}
