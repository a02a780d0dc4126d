// SPELL: what the user has picked, or the whole drawing, word by word.
#include <iterator>

#include "application/say.h"
#include "properties/property_values.h"
#include "questions/questions.h"
#include "selection/ZrQueryEntity.h"
#include "spellcheck/message_names.h"
#include "spellcheck/spell_dialog.h"
#include "spellcheck/ZrImpSpeller.h"
#include "texteditor/editor_host.h"
#include "throat/Command.h"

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
        // Offered as the default when the user takes Change. With no suggestions it is empty, so
        // nothing is offered from the word before.
        m_best = words.empty() ? ZrString() : words.front();
        ZrString list;
        for (const ZrString& each : words)
            list += (list.empty() ? L"" : L", ") + each;
        if (!list.empty())
            say(Message::SuggestedWords, list);
    }

    void SearchDone() override
    {
        // From here on goesOn no longer asks, which ends the loop in spellAtCommandLine.
        m_isDone = true;
        if (m_search.textsOnLockedLayers())
            sayLoss(Message::WordsOnLockedLayers, m_search.textsOnLockedLayers());
        say(Message::SpellingDone);
    }

    bool goesOn() // false: all is said, or the user has had enough
    {
        ZrString typed;
        // After the last word a cancelled answer stands in for the question, so the end of the
        // search and the user's Escape leave by the same branch.
        const Answer answer = m_isDone ? Answer::cancelled() : askTextOrOption(Message::AskSpelling, typed);
        if (answer.isCancelled() || answer.is(L"Stop"))
            return false;
        if (answer.isNothing() || answer.is(L"Ignore"))
            return take({TextSearchControl::Ignore});
        // Differs from the option above by its capital alone, so the case of both words has to be
        // kept as it is.
        if (answer.is(L"iGnore"))
            return take({TextSearchControl::IgnoreAll});
        // The option asks for a replacement and applies it to all occurrences. Text typed straight
        // at the first question changes the shown word only, in the last branch.
        if (answer.is(L"Change"))
            return askText(Message::AskChangeAll, typed, {.byDefault = m_best}).isGiven() && !typed.empty() &&
                   take({TextSearchControl::ChangeAll, typed});
        if (answer.is(L"Add"))
            return take({TextSearchControl::Add});
        if (answer.is(L"Undo")) {
            // When nothing could be taken back, the next StartSpellCheck would go on behind the
            // shown word. showAgain keeps it at that word, which the user hasn't answered yet.
            if (m_search.Undo() != ZrTextSpellingSearch::Done) {
                say(Message::NothingToTakeBack);
                m_search.showAgain();
            }
        } else if (answer.is(L"sEttings")) {
            // The answers come back through the saved settings, hence the load. The word is then
            // looked at again, as the new settings may let it pass.
            askSpellSettings();
            m_search.SetSearchSettings(SpellSettings::load());
            m_search.showAgain();
        } else {
            return take({TextSearchControl::Change, typed});
        }
        return true;
    }

private:
    bool take(const TextSearchControl& said)
    {
        // A failure is only told. The result is true in either case, so that the search goes on to
        // the next word.
        const auto answer = m_search.ImplSpellCheck(said);
        if (answer != ZrTextSpellingSearch::Done)
            say(answer == ZrTextSpellingSearch::WordNotAdded ? Message::WordNotAdded
                                                             : Message::NoWordIsAsked);
        return true;
    }

    ZrTextSpellingSearch& m_search;
    ZrString m_best;
    bool m_isDone = false;
};
} // namespace

// Each answer turns one on or off.
void askSpellSettings()
{
    // The place in this list is the number of the bit in SpellSettings::Flag, and the options
    // below have the same order. Whoever adds a kind of check has to put it at the same place in
    // all three.
    constexpr unsigned names[] = {Message::SpellDimensions, Message::SpellAttributes,
                                  Message::SpellReferences, Message::SpellCapitalised,
                                  Message::SpellNumbers,    Message::SpellCapitals,
                                  Message::SpellMixed,      Message::SpellSigns};
    SpellSettings settings = SpellSettings::load();
    if (textEditorHost().createSpellSettingDialog(settings))
        return settings.save();
    for (;;) {
        ZrString checked, typed;
        for (unsigned i = 0; i < std::size(names); ++i)
            if (settings.isChecked(static_cast<SpellSettings::Flag>(1 << i)))
                checked += (checked.empty() ? L"" : L", ") + rcCoreMsg(names[i]);
        say(Message::SpellChecksNow, checked);
        constexpr const wchar_t* options[] = {L"Dimensions", L"Attributes", L"References", L"Capitalized",
                                              L"Numbers",    L"Uppercase",  L"Mixed",      L"Signs"};
        const int chosen = askTextOrOption(Message::AskSpellSettings, typed).placeIn(options);
        // Whatever isn't one of the options ends the questions, a cancelled one too, and what was
        // switched until then is saved.
        if (chosen < 0)
            return settings.save();
        // Attributes is at place 1, so its bit is 2: flags of 5 become 7, and 5 again when it is
        // chosen once more.
        settings.flags ^= 1 << chosen;
    }
}

static void spellAtCommandLine(ZrTextSpellingSearch::Scope scope)
{
    ZrTextSpellingSearch search;
    SpellQuestions questions(search);
    search.SetUiInterface(&questions);
    search.SetSearchSettings(SpellSettings::load());
    // StartSpellCheck shows one word or reports the end through SearchDone. goesOn deals with that
    // one answer, and the next round moves on from there.
    do
        search.StartSpellCheck(scope);
    while (questions.goesOn());
}

void ccSPELL();
void ccSPELL()
{
    if (!currentSpeller(IfMissing::Tell))
        return;
    ZrApSpellDialogParams question;
    if (!ZrQueryEntity().DoImplied(QueryFlag::TopLevel, 0).ids().isEmpty())
        question.setScope(ZrTextSpellingSearch::CurrentSelection);
    // The questions at the command line also serve when the host's dialog returns something other
    // than 0. The scope is read from the same object that the dialog was given.
    if (Command::UseCommandLineUI() || ZrApHostDialogSpellChk::instance()->showDialog(&question) != 0)
        spellAtCommandLine(question.scope());
    if (ZrImpSpeller* const speller = currentSpeller(IfMissing::BeQuiet)) { // perhaps another one by now
        speller->customWrite();
        speller->forgetAnswers();
    }
}
