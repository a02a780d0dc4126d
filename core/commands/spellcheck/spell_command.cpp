// SPELL: what the user has picked, or the whole drawing, word by word.
#include "application/say.h"
#include "input/keyword_text.h"
#include "properties/property_values.h"
#include "selection/ZrQueryEntity.h"
#include "spellcheck/message_names.h"
#include "spellcheck/ZrImpSpeller.h"
#include "spellcheck/ZrTextSpellingSearch.h"

namespace
{
// Tells and asks at the command line.
class SpellQuestions : public CUiBaseInterface
{
public:
    explicit SpellQuestions(ZrTextSpellingSearch& search) : m_search(search) {}

    void ShowWord(const ZrString& word) override
    {
        say(Message::UnknownWord, word, m_search.textAroundWord());
    }

    void ShowSuggestions(const std::vector<ZrString>& words) override
    {
        m_best = words.empty() ? ZrString() : words.front();
        ZrString list;
        for (const ZrString& each : words)
            list += (list.empty() ? L"" : L", ") + each;
        if (!list.empty())
            say(Message::SuggestedWords, list);
    }

    void SearchDone() override
    {
        m_isDone = true;
        if (m_search.textsOnLockedLayers())
            say(Message::WordsOnLockedLayers, m_search.textsOnLockedLayers());
        say(Message::SpellingDone);
    }

    bool goesOn() // false: all is said, or the user has had enough
    {
        enum Keyword { Ignore = 1, IgnoreAll, ChangeAll, Add, Undo, Stop };
        ZrString typed;
        if (m_isDone || !askText(Message::AskSpelling, typed, {}))
            return false;
        switch (typed.empty() ? Ignore : keywordMeant(typed, rcCoreMsg(Message::SpellingKeywords))) {
        case Ignore: return take({TextSearchControl::Ignore});
        case IgnoreAll: return take({TextSearchControl::IgnoreAll});
        case ChangeAll:
            typed = m_best;
            return askText(Message::AskChangeAll, typed, m_best) && !typed.empty() &&
                   take({TextSearchControl::ChangeAll, typed});
        case Add: return take({TextSearchControl::Add});
        case Undo:
            if (m_search.Undo() != ZrTextSpellingSearch::Done)
                say(Message::NothingToTakeBack);
            return true;
        case Stop: return false;
        default: return take({TextSearchControl::Change, typed});
        }
    }

private:
    bool take(const TextSearchControl& said)
    {
        const auto answer = m_search.ImplSpellCheck(said);
        if (answer != ZrTextSpellingSearch::Done)
            say(answer == ZrTextSpellingSearch::WordNotAdded ? Message::WordNotAdded
                                                             : Message::TextOfOtherDrawing);
        return true;
    }

    ZrTextSpellingSearch& m_search;
    ZrString m_best;
    bool m_isDone = false;
};
} // namespace

void ccSPELL();
void ccSPELL()
{
    ZrTextSpellingSearch search;
    ZrImpSpeller* const speller = currentSpeller(IfMissing::BeQuiet);
    if (!speller)
        return;
    SpellQuestions questions(search);
    search.SetUiInterface(&questions);
    search.SetSearchSettings(SpellSettings::load());
    const bool isPicked = !ZrQueryEntity().DoImplied(QueryFlag::TopLevel, 0).ids().isEmpty();
    do
        search.StartSpellCheck(isPicked ? ZrTextSpellingSearch::CurrentSelection
                                        : ZrTextSpellingSearch::EntireDrawing);
    while (questions.goesOn());
    speller->customWrite();
    speller->forgetAnswers();
}
