/*
 * Looks up the letters of a text as it is drawn and keeps those that its font lacks, apart for
 * screen and plotter. Both collections belong to the current document and lock themselves, since
 * several threads add to them. Those of the screen are told of when the user is about to look,
 * those of a plot are cleared and asked for by the functions at the end.
 */
#include "regeneration/missing_letters.h"

#include <algorithm>
#include <mutex>

#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "database/text_drawing.h"
#include "database/ZrFontDescription.h"
#include "drawcontext/ZrGiContextImp.h"
#include "fonts/stroke_font.h"
#include "fonts/ZrFontHandle.h"
#include "gi/ZrGiTextStyle.h"
#include "regeneration/message_names.h"
#include "regeneration/plot_queries.h"
#include "regeneration/regenerate.h"

namespace
{

class Letters // threads that draw add some
{
public:
    void add(wchar_t letter)
    {
        constexpr std::size_t enough = 20; // to see which alphabet it is
        const std::lock_guard lock(m_mutex);
        // Letters stay in the order in which they were first met; repeats, and what comes after
        // the twentieth, are dropped.
        if (m_letters.size() < enough && m_letters.find(letter) == ZrString::npos)
            m_letters += letter;
    }
    ZrString all() const
    {
        const std::lock_guard lock(m_mutex);
        return m_letters;
    }
    void clear()
    {
        const std::lock_guard lock(m_mutex);
        m_letters.clear();
    }

private:
    mutable std::mutex m_mutex;
    ZrString m_letters;
};

struct MissingLetters { // of a document
    Letters onScreen, onPaper;
    bool isTold = false;
};

bool isMissing(wchar_t letter, const ZrFontDescription& fonts, bool isVertical)
{
    const auto code = static_cast<char32_t>(letter);
    // Strokes are read unchecked when there is no font, so one of the two must be set.
    return fonts.font ? fonts.font->glyph(code).isMissing : fonts.strokes->letter(code, isVertical).isMissing;
}

// Once for each drawing: who works on sees the boxes.
void tellOfThoseOnScreen()
{
    ZrDocGlobals* const document = GetDocGlobals();
    if (!document || document->part<MissingLetters>().isTold)
        return;
    MissingLetters& missing = document->part<MissingLetters>();
    if (const ZrString letters = missing.onScreen.all(); !letters.empty()) {
        // Set only once there was something to tell: a look at a drawing without missing letters
        // doesn't use up the one message.
        missing.isTold = true;
        say(Message::LettersAreMissing, letters);
    }
}

[[maybe_unused]] const bool tells = userWillLook.follow(tellOfThoseOnScreen);

} // namespace

void noteMissingLetters(const ZrGiContextImp& context, const wchar_t* text, int length,
                        const ZrGiTextStyle& style)
{
    constexpr wchar_t firstRare = 0x250; // all fonts have letters of the West
    // A negative length means that the text ends with a null character.
    const std::wstring_view letters(text, length < 0 ? std::wcslen(text) : static_cast<std::size_t>(length));
    // The cheap comparison spares most Western texts the lookup: "é" (0xE9) is passed over, a
    // Greek alpha (0x3B1) is looked up.
    for (const wchar_t letter : letters)
        if (letter >= firstRare && isMissing(letter, *style.fonts(), style.isVertical()) &&
            context.isSeenSomewhere()) {
            MissingLetters& missing = GetDocGlobals()->part<MissingLetters>();
            (drawsForPlotter ? missing.onPaper : missing.onScreen).add(letter);
        }
}

void forgetMissingLettersOfPlot()
{
    GetDocGlobals()->part<MissingLetters>().onPaper.clear();
}

ZrString missingLettersOfPlot()
{
    return GetDocGlobals()->part<MissingLetters>().onPaper.all();
}
