// SPELL: what the user has picked, or the whole drawing, word by word.
#include <algorithm>

#include "application/current_drawing.h"
#include "application/say.h"
#include "database/open_objects.h"
#include "database/symbol_search.h"
#include "database/text_editing.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbSpace.h"
#include "display/display_queue.h"
#include "input/keyword_text.h"
#include "properties/property_values.h"
#include "regeneration/highlight.h"
#include "selection/pick_first.h"
#include "selection/ZrQueryEntity.h"
#include "spellcheck/message_names.h"
#include "spellcheck/TextSearchUtil.h"
#include "spellcheck/ZrImpSpeller.h"

namespace
{
enum class Answer { Change, Ignore = 1, IgnoreAll, ChangeAll, Add, Undo, Stop };

class ZrTextSpellingSearch
{
public:
    explicit ZrTextSpellingSearch(ZrImpSpeller& speller) : m_speller(speller) {}

    void gather()
    {
        const ZrDbObjectIdArray picked = ZrQueryEntity().DoImplied(QueryFlag::TopLevel, 0).ids();
        for (const ZrDbObjectId id : picked)
            addTextsOf(id);
        if (!picked.isEmpty()) {
            pickfirst(PickFirst::Clear, nullptr, nullptr);
            return;
        }
        // Sheets are blocks, too. What other drawings bring is theirs.
        for (SymUtil::Iterator each(SymUtil::kBlock, curDwg, SymUtil::Iterator::kPattern, L"*"); !each.done();
             each.step())
            if (const ZrDbObjectPointer<ZrDbBlockTableRecord> block(each.getRecordId());
                block && !block->isFromExternalReference() && !block->isFromOverlayReference())
                if (const ZrDbSpace* const space = zrdbSpaceOf(each.getRecordId()))
                    for (ZrDbStub* id = space->first(); id; id = ZrDbSpace::next(id, true))
                        addTextsOf(ZrDbObjectId(id));
    }

    void run()
    {
        while (m_at < m_texts.size())
            if (!checkText())
                return;
        if (m_locked)
            say(Message::WordsOnLockedLayers, m_locked);
        say(Message::SpellingDone);
    }

private:
    struct Change {
        SearchedText text;
        ZrString before;
    };
    struct Step { // of the user's
        Answer answer;
        ZrString word;
        std::size_t at;
        int place;
        std::vector<Change> changes;
    };

    void addTextsOf(ZrDbObjectId id)
    {
        std::vector<SearchedText> texts;
        TextSearchUtil::appendTextsOf(id, texts);
        for (const SearchedText& text : texts) {
            const ZrDbObjectPointer<ZrDbEntity> entity(text.object);
            const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(entity->layerId());
            if (layer && (layer->isOff() || layer->isFrozen()))
                continue;
            layer && layer->isLocked() ? void(++m_locked) : m_texts.push_back(text);
        }
    }

    // --- Words ---

    using Word = TextEditor::Word;

    static ZrString around(TextEditor& editor, const Word& word)
    {
        constexpr int letters = 25;
        editor.select(std::max(0, word.from - letters), std::min(editor.length(), word.to + letters));
        ZrString text = editor.get_selection_text();
        return text.replaceAll(L"\n", L" ");
    }

    void replace(TextEditor& editor, const Word& word, const ZrString& replacement)
    {
        if (m_steps.empty())
            return;
        m_steps.back().changes.push_back({m_texts[m_at], editor.contents()});
        editor.select(word.from, word.to);
        editor.insert_string(replacement);
        TextSearchUtil::write(m_texts[m_at], editor.contents());
        m_place = word.from + static_cast<int>(replacement.size());
        synchZorvDisplay(true);
    }

    // From where the search stands to the end of the text. False: the user has had enough.
    bool checkText()
    {
        if (const std::unique_ptr<ZrDbEntity> copy = TextSearchUtil::copyOf(m_texts[m_at])) {
            TextEditor editor(*copy);
            for (Word word = editor.nextWord(m_place); !word.text.empty(); word = editor.nextWord(m_place)) {
                m_place = word.to;
                if (word.text.find(zr::TextUnit::Measure) != ZrString::npos || m_speller.verify(word.text))
                    continue;
                if (const ZrString* const known = m_speller.lookupInChangeAllList(word.text)) {
                    replace(editor, word, *known);
                    continue;
                }
                const Answer answer = askAbout(editor, word);
                if (answer == Answer::Stop)
                    return false;
                if (answer == Answer::Undo)
                    return takeBack(), true; // perhaps in another text
            }
        }
        ++m_at;
        m_place = 0;
        return true;
    }

    // --- Answers ---

    Answer askAbout(TextEditor& editor, const Word& word)
    {
        const std::vector<ZrString> alike = m_speller.GetSuggestWordsList(word.text);
        say(Message::UnknownWord, word.text, around(editor, word));
        ZrString list;
        for (const ZrString& each : alike)
            list += (list.empty() ? L"" : L", ") + each;
        if (!alike.empty())
            say(Message::SuggestedWords, list);
        const ZrDbObjectId shown = m_texts[m_at].object;
        enthilit(shown);
        ZrString typed;
        const bool isAnswered = askText(Message::AskSpelling, typed, {});
        entdehilit(shown);
        if (!isAnswered)
            return Answer::Stop;
        const int keyword = typed.empty() ? static_cast<int>(Answer::Ignore)
                                          : keywordMeant(typed, rcCoreMsg(Message::SpellingKeywords));
        const auto answer = static_cast<Answer>(keyword);
        return take(answer, editor, word,
                    answer == Answer::Change ? typed
                    : alike.empty()          ? ZrString()
                                             : alike[0]);
    }

    Answer take(Answer answer, TextEditor& editor, const Word& word, ZrString replacement)
    {
        if (answer == Answer::Undo || answer == Answer::Stop)
            return answer;
        if (answer == Answer::ChangeAll) {
            const ZrString usual = replacement;
            if (!askText(Message::AskChangeAll, replacement, usual) || replacement.empty())
                return Answer::Stop;
        }
        m_steps.push_back({answer, word.text, m_at, word.from, {}});
        switch (answer) {
        case Answer::ChangeAll: m_speller.addToChangeAllList(word.text, replacement); [[fallthrough]];
        case Answer::Change: replace(editor, word, replacement); break;
        case Answer::IgnoreAll: m_speller.addToIgnoreAllList(word.text); break;
        case Answer::Add:
            if (!m_speller.add(word.text))
                say(Message::WordNotAdded);
            break;
        default: break;
        }
        return answer;
    }

    void takeBack()
    {
        if (m_steps.empty()) {
            say(Message::NothingToTakeBack);
            m_place = 0;
            return;
        }
        const Step step = std::move(m_steps.back());
        m_steps.pop_back();
        for (auto change = step.changes.rbegin(); change != step.changes.rend(); ++change)
            TextSearchUtil::write(change->text, change->before);
        switch (step.answer) {
        case Answer::ChangeAll: m_speller.removeFromChangeAllList(step.word); break;
        case Answer::IgnoreAll: m_speller.removeFromIgnoreAllList(step.word); break;
        case Answer::Add: m_speller.del(step.word); break;
        default: break;
        }
        m_at = step.at;
        m_place = step.place;
    }

    ZrImpSpeller& m_speller;
    std::vector<SearchedText> m_texts;
    std::size_t m_at = 0;
    int m_place = 0; // in the text
    int m_locked = 0;
    std::vector<Step> m_steps;
};
} // namespace

void ccSPELL();
void ccSPELL()
{
    ZrImpSpeller* const speller = currentSpeller(IfMissing::Tell);
    if (!speller)
        return;
    ZrTextSpellingSearch search(*speller);
    search.gather();
    search.run();
    speller->customWrite();
    speller->forgetAnswers();
}
